import { notFound } from '../http/api-error.ts';
import { readCount, readText } from '../http/read.ts';
import type { Service } from '../service.ts';

/** An entry of somebody's service inbox. */
interface InboxRow {
  id: number;
  userId: number;
  title: string;
  body: string;
  sentAt: string;
  readAt: string | null;
  actionUrl?: string;
  data?: Record<string, string>;
}

const inbox = (service: Service) => service.state.table<number, InboxRow>('inbox');
/** Announcements for everybody who opens the app, as the client shows them. */
const broadcasts = (service: Service) => service.state.table<number, Record<string, unknown>>('broadcasts');
const notices = (service: Service) => service.state.table<string, Record<string, unknown>>('notices');

/** What's-new screens; see the client's own reading of them for their fields. */
const screens = (service: Service) => service.state.table<string, Record<string, unknown>>('screens');

/** The newest package of the phone app, under "android". */
const releases = (service: Service) => service.state.table<string, Record<string, unknown>>('releases');

/** What a client asks at its start: the service inbox and announcements. */
export function registerServiceNews(service: Service): void {
  const countsOf = (userId: number) => {
    const own = [...inbox(service).values()].filter((entry) => entry.userId === userId);
    return { unreadCount: own.filter((entry) => !entry.readAt).length, totalCount: own.length };
  };

  service.route('GET /system-notifications/unread-count', ({ user }) => countsOf(user.id));

  service.route('GET /system-notifications', ({ user, query }) => {
    const limit = readCount(query.limit, 30, 100);
    const before = Number(readText(query.cursor)) || Number.MAX_SAFE_INTEGER;
    const entries = [...inbox(service).values()]
      .filter((entry) => entry.userId === user.id && entry.id < before && !(query.unreadOnly === '1' && entry.readAt))
      .sort((one, other) => other.id - one.id);
    const notifications = entries.slice(0, limit).map(({ userId: _owner, ...entry }) => {
      return { ...entry, notificationId: String(entry.id), createdAt: entry.sentAt };
    });
    const nextCursor = entries.length > limit ? String(notifications.at(-1)?.id) : undefined;
    return { notifications, nextCursor, ...countsOf(user.id) };
  });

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
