import { notFound } from '../http/api-error.ts';
import type { Service } from '../service.ts';

/** Announcements for everybody who opens the app, in the form that the client shows. */
export const broadcasts = (service: Service) => service.state.table<number, Record<string, unknown>>('broadcasts');
export const notices = (service: Service) => service.state.table<string, Record<string, unknown>>('notices');

/** The screens with news. The client's code for reading them lists their fields. */
const screens = (service: Service) => service.state.table<string, Record<string, unknown>>('screens');

/** The newest package of the phone app, under the key "android". */
const releases = (service: Service) => service.state.table<string, Record<string, unknown>>('releases');

/** The requests that a client sends at its start. */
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
