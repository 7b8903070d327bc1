import type { Service } from '../service.ts';
import { escapeHtml } from './escape-html.ts';

/** Public pages of people, "/anna". They belong to a site of their own: here they only say whose they are. */
export function serveProfilePages({ app, users }: Service): void {
  app.get('/:login(^\\w+$)', async (request, reply) => {
    const { login } = request.params as { login: string };
    const user = [...users.values()].find((one) => one.login === login.toLowerCase());
    if (!user) return reply.callNotFound();
    const name = escapeHtml(user.username);
    return reply.type('text/html; charset=utf-8').send(
      `<!doctype html><html lang="ru"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${name}</title><style>
  :root { color-scheme: light dark } body { display: grid; place-content: center; min-height: 100dvh; margin: 0; font: 15px/1.4 system-ui, sans-serif; text-align: center }
  h1 { margin: 0; font-size: 22px } p { margin: 4px 0; opacity: .7 }
</style><h1>${name}</h1><p>@${user.login}</p><p>Учебная страница профиля</p></html>`,
    );
  });
}
