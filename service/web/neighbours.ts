/*
 * Answers a few addresses with small HTML pages that notePage builds: documents, services looked
 * up by id in a table, and profiles looked up by login among the service's users. An unknown id or
 * login goes on to the app's not-found handler.
 */
import type { Service } from '../service.ts';
import { escapeHtml } from './escape-html.ts';

/** Pages of other sites. Here they only show a short text. */
export function serveNeighbours({ app, users }: Service): void {
  // The wildcard needs the slash before it, so the bare path is registered as well.
  for (const path of ['/documents', '/documents/*']) {
    app.get(path, async (_request, reply) =>
      reply
        .type('text/html; charset=utf-8')
        .send(notePage('Документы', 'Учебная страница вместо условий использования и правил конфиденциальности')),
    );
  }

  app.get('/services/:id', async (request, reply) => {
    const { id } = request.params as { id: string };
    // The own-property check keeps inherited names such as "constructor" from passing as a
    // service.
    const name = Object.hasOwn(SERVICES, id) ? SERVICES[id] : undefined;
    if (!name) return reply.callNotFound();
    return reply.type('text/html; charset=utf-8').send(notePage(name, 'Учебная страница вместо настоящего сайта'));
  });

  // The public pages of users, such as "/anna".
  app.get('/:login(^\\w+$)', async (request, reply) => {
    const { login } = request.params as { login: string };
    // Just the asked login is put in lower case: "/Anna" finds "anna", and stored logins must be
    // in lower case to be found. A match consists of word characters alone, so it goes into the
    // page unescaped, unlike the username.
    const user = [...users.values()].find((one) => one.login === login.toLowerCase());
    if (!user) return reply.callNotFound();
    const name = escapeHtml(user.username);
    return reply.type('text/html; charset=utf-8').send(notePage(name, `@${user.login}`, 'Учебная страница профиля'));
  });
}

/** The operator's services that have no page here. */
const SERVICES: Record<string, string> = {
  main: 'ТАВОЛЕН',
  profile: 'Таво.Профиль',
  security: 'Таво.Безопасность',
  cloud: 'Таво.Облако',
  pellix: 'Pellix',
  forms: 'Таво.Формы',
  'nod-lab': 'Nod-Lab',
  'google-play': 'Google Play',
  rustore: 'RuStore',
};

/**
 * Puts the title and lines into the markup as they are, so callers must escape whatever users can
 * choose.
 */
const notePage = (title: string, ...lines: string[]): string =>
  `<!doctype html><html lang="ru"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><style>
  :root { color-scheme: light dark } body { display: grid; place-content: center; min-height: 100dvh; margin: 0; padding: 0 24px; font: 15px/1.4 system-ui, sans-serif; text-align: center }
  h1 { margin: 0; font-size: 22px } p { margin: 4px 0; opacity: .7 }
</style><h1>${title}</h1>${lines.map((line) => `<p>${line}</p>`).join('')}</html>`;
