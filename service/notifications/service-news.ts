import { notFound } from '../http/api-error.ts';
import type { Service } from '../service.ts';

/** Announcements for everybody who opens the app, as the client shows them. */
export const broadcasts = (service: Service) => service.state.table<number, Record<string, unknown>>('broadcasts');
export const notices = (service: Service) => service.state.table<string, Record<string, unknown>>('notices');

/** What's-new screens; see the client's own reading of them for their fields. */
const screens = (service: Service) => service.state.table<string, Record<string, unknown>>('screens');

/** The newest package of the phone app, under "android". */
const releases = (service: Service) => service.state.table<string, Record<string, unknown>>('releases');

/** What a client asks at its start. */
export function registerServiceNews(service: Service): void {
  service.route('GET /broadcasts/active', () => ({ broadcasts: [...broadcasts(service).values()] }));

  service.publicRoute('GET ', () => ({ notices: [...notices(service).values()] }), { base: 'notices' });

  service.publicRoute(
    'GET /assets/json/chat/screens.json',
    ({ reply }) => {
      reply.header('Cache-Control', 'no-store');
      return [...screens(service).values()];
    },
    { base: 'host' },
  );

  service.publicRoute(
    'GET /assets/apk/chat/manifest.json',
    ({ reply }) => {
      const release = releases(service).get('android');
      if (!release) throw notFound('Обновлений нет');
      reply.header('Cache-Control', 'no-store');
      return release;
    },
    { base: 'host' },
  );
}
