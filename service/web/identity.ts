/*
 * Serves a sign-in form at "/identity/" and handles its submission. The GET route checks the
 * return address and puts it into the form as a hidden field beside the account buttons. The POST
 * route checks it again, finds the chosen user, and then either hands an access token to the app
 * address or starts a session with a cookie.
 */
import { badRequest } from '../http/api-error.ts';
import { readId, readText } from '../http/read.ts';
import { type Service, setSessionCookie } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { escapeHtml } from './escape-html.ts';

const SHELL_RETURN = 'talchat://auth';

/** A small identity service: the user chooses an account and returns signed in. */
export function serveIdentity(service: Service): void {
  const { app } = service;

  app.get('/identity/', async (request, reply) => {
    const target = returnAddress(request.headers.host, request.query);
    return reply
      .type('text/html; charset=utf-8')
      .header('Cache-Control', 'no-store')
      .send(page([...service.users.values()], target));
  });

  // Fastify has no parser of its own for HTML forms and would refuse the POST without this one.
  // "user=5&redirect_uri=%2F" becomes { user: '5', redirect_uri: '/' }; of a repeated name the
  // last value stays.
  app.addContentTypeParser('application/x-www-form-urlencoded', { parseAs: 'string' }, (_request, body, done) => {
    done(null, Object.fromEntries(new URLSearchParams(String(body))));
  });

  app.post('/identity/', async (request, reply) => {
    const form = request.body as Record<string, string>;
    // The hidden field comes back from the browser, so its value is checked anew before any token
    // or session is made.
    const target = returnAddress(request.headers.host, form);
    const user = service.users.get(readId(form.user) ?? 0);
    if (!user) throw badRequest('Такого аккаунта нет');
    // This target gets its token in the address and no cookie. Status 303 makes the browser follow
    // with a GET after the POST.
    if (target === SHELL_RETURN) {
      return reply.redirect(`${SHELL_RETURN}?access_token=${service.sessions.createAccessToken(user.id)}`, 303);
    }
    // The cookie has to be on the reply before redirect sends it.
    const { token } = service.sessions.start(user.id, { userAgent: request.headers['user-agent'], ip: request.ip });
    setSessionCookie(reply, token);
    return reply.redirect(target, 303);
  });
}

/** Only addresses of the client are allowed. Any other address would give the session to the author of the link. */
function returnAddress(host: string | undefined, query: unknown): string {
  const asked = readText((query as Record<string, unknown>).redirect_uri) || '/';
  if (asked === SHELL_RETURN || asked === '/') return asked;
  const url = URL.canParse(asked) ? new URL(asked) : undefined;
  if (url?.host === host && url?.pathname === '/' && /^https?:$/.test(url.protocol)) return '/';
  throw badRequest('Этот адрес возврата не разрешён');
}

/**
 * Each account is a submit button whose value is the user's id, so one press sends the choice
 * together with redirect_uri. Users without a demo setting are listed too; just an explicit false
 * hides one.
 */
function page(users: UserRow[], target: string): string {
  const accounts = users
    .filter((user) => user.settings.demo !== false)
    .map(
      (user) => `<button name="user" value="${user.id}">
        ${user.avatar ? `<img src="${escapeHtml(user.avatar)}" alt="">` : `<i>${escapeHtml(user.username.slice(0, 1))}</i>`}
        <span><b>${escapeHtml(user.username)}</b><br>@${escapeHtml(user.login)}</span></button>`,
    )
    .join('');
  return `<!doctype html><html lang="ru"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Вход</title><style>
  :root { color-scheme: light dark; --bg: light-dark(#eff2f9, #0f1115); --card: light-dark(#fff, #181b22); --line: light-dark(#dfe4ef, #292e39); }
  body { margin: 0; min-height: 100dvh; display: grid; place-items: center; background: var(--bg); font: 15px/1.4 system-ui, sans-serif; }
  form { width: min(420px, calc(100vw - 32px)); margin: 24px 0; }
  h1 { font-size: 22px; margin: 0 0 4px; } p { margin: 0 0 16px; opacity: .7; }
  button { display: flex; gap: 12px; align-items: center; width: 100%; padding: 10px 14px; margin: 0 0 8px; text-align: left; font: inherit; color: inherit;
    background: var(--card); border: 1px solid var(--line); border-radius: 14px; cursor: pointer; }
  button:hover { border-color: #0075ff; } button:focus-visible { outline: 3px solid #0075ff73; outline-offset: 2px; }
  img, i { width: 40px; height: 40px; border-radius: 50%; object-fit: cover; background: #0075ff22; display: grid; place-items: center; font-style: normal; }
</style><form method="post" action="/identity/"><h1>Кто вы?</h1><p>Местный сервис: выберите один из учебных аккаунтов.</p>
<input type="hidden" name="redirect_uri" value="${escapeHtml(target)}">${accounts}</form></html>`;
}
