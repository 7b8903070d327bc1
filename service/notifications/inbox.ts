/*
 * Stores notifications in a table that all users share, and lets each user list, read and delete
 * their own. notifyUser stores a row, tells connected devices by an event and then sends a push
 * unless the user wants quiet. The routes reach rows only through ownEntries or find, which both
 * compare the owner. Removals are followed by an event, so that other devices can update.
 */
import { notFound } from '../http/api-error.ts';
import { readCount, readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { pushWishesOf } from './push-wishes.ts';
import { sendPush } from './send-push.ts';

/** A notification from the service in a user's inbox. */
export interface InboxRow {
  /**
   * Rising ids give the order of the list and also serve as its cursor.
   */
  id: number;
  userId: number;
  title: string;
  body: string;
  sentAt: string;
  /**
   * Null means unread. It is set with ??=, so reading again keeps the first time.
   */
  readAt: string | null;
  /** The target: a path of the app, or an HTTPS address. */
  actionUrl?: string;
  /** `kind` selects the icon. */
  data?: Record<string, string>;
}

export const inbox = (service: Service) => service.state.table<number, InboxRow>('inbox');

/** Sends a notification from the service to all devices of a user. */
export function notifyUser(
  service: Service,
  user: UserRow,
  news: Pick<InboxRow, 'title' | 'body' | 'actionUrl' | 'data'>,
): InboxRow {
  // The spread comes first, so the id, owner and times set here win over fields of the same name
  // in the news.
  const row = { ...news, id: service.state.nextId('inbox'), userId: user.id, sentAt: now(), readAt: null };
  // Stored before the event goes out, so a device that reloads its list on the event finds the
  // entry.
  inbox(service).set(row.id, row);
  service.state.changed();
  const { id, title, body, actionUrl, sentAt: at } = row;
  // Sent even while the user wants quiet, which holds back only the push below.
  service.hub.emit(user.id, 'system-notification:new', { notificationId: String(id), title, body });
  const { wantsQuiet, wantsSound, wantsOn } = pushWishesOf(user);
  if (!wantsQuiet) {
    // Messages have numbers of their own, and browsers show a push with a known id only once.
    const notificationId = `system:${id}`;
    const data = { type: 'system_notification', notificationId, actionUrl, at, silent: !wantsSound };
    void sendPush(service, user.id, { data, notification: { title, body } }, wantsOn);
  }
  return row;
}

const now = () => new Date().toISOString();

/** The inbox for notifications from the service. */
export function registerInbox(service: Service): void {
  const ownEntries = (userId: number) => [...inbox(service).values()].filter((entry) => entry.userId === userId);
  const unreadCount = (userId: number) => ownEntries(userId).filter((entry) => !entry.readAt).length;
  const countsOf = (userId: number) => ({ unreadCount: unreadCount(userId), totalCount: ownEntries(userId).length });
  // A key that is no number becomes NaN and finds nothing. A foreign entry gives the same error,
  // so ids of other users reveal nothing.
  const find = (userId: number, key: unknown): InboxRow => {
    const entry = inbox(service).get(Number(key));
    if (entry?.userId !== userId) throw notFound('Уведомления больше нет');
    return entry;
  };
  const announceRemoval = (userId: number) => service.hub.emit(userId, 'system-notification:delete', {});

  service.route('GET /system-notifications/unread-count', ({ user }) => countsOf(user.id));

  service.route('GET /system-notifications', ({ user, query }) => {
    const limit = readCount(query.limit, 30, 100);
    // A missing or unusable cursor gives NaN or 0 and falls back to the largest safe integer, so
    // the list starts at the newest entry.
    const before = Number(readText(query.cursor)) || Number.MAX_SAFE_INTEGER;
    const entries = ownEntries(user.id)
      .filter((entry) => entry.id < before && !(query.unreadOnly === '1' && entry.readAt))
      .sort((one, other) => other.id - one.id);
    const notifications = entries.slice(0, limit).map(({ userId: _owner, ...entry }) => {
      return { ...entry, notificationId: String(entry.id), createdAt: entry.sentAt };
    });
    // With ids 1 to 5 and a limit of 2, the pages are 5 and 4 (cursor 4), 3 and 2 (cursor 2), then
    // 1 without a cursor. If exactly as many entries are left as the limit, there is no cursor
    // either, which avoids an empty last page.
    const nextCursor = entries.length > limit ? String(notifications.at(-1)?.id) : undefined;
    // The counts cover the whole inbox, whatever the cursor and the filter for unread entries.
    return { notifications, nextCursor, ...countsOf(user.id) };
  });

  service.route('POST /system-notifications/read-all', ({ user }) => {
    for (const entry of ownEntries(user.id)) entry.readAt ??= now();
    return { unreadCount: 0 };
  });

  service.route('POST /system-notifications/:key/read', ({ user, params }) => {
    find(user.id, params.key).readAt ??= now();
    return { unreadCount: unreadCount(user.id) };
  });

  service.route('POST /system-notifications/:key/hide', ({ user, params }) => {
    inbox(service).delete(find(user.id, params.key).id);
    announceRemoval(user.id);
    return { unreadCount: unreadCount(user.id) };
  });

  service.route('DELETE /system-notifications', ({ user }) => {
    // A copy of the list, so it still has its length for the answer after the rows are gone.
    const entries = ownEntries(user.id);
    for (const { id } of entries) inbox(service).delete(id);
    announceRemoval(user.id);
    return { deleted: entries.length };
  });

  // Only needed for statistics, which this service does not have.
  service.route('POST /system-notifications/:key/action', ({ user, params }) => void find(user.id, params.key));
}
