/** The inbox with the notifications of the service. */

import { apiFetch } from '../../core/api/api-fetch';
import { asRecord, isRecord, recordsOf, toNumber, toText } from '../../core/text/values';

export interface SystemNotification {
  /** The id of the notification in all requests. */
  key: string;
  title: string;
  body: string;
  /** Null while it is unread. */
  readAt: string | null;
  /** The time of arrival; empty when the service does not send it. */
  at: string;
  actionUrl: string;
  /** The subject, which decides the icon. */
  kind: string;
}

interface SystemNotificationCounts {
  unread: number;
  total: number;
}

export interface SystemNotificationPage {
  notifications: SystemNotification[];
  /** Undefined on the last page. */
  nextCursor?: string;
  counts: SystemNotificationCounts;
}

interface ListOptions {
  limit?: number;
  cursor?: string;
  unreadOnly?: boolean;
  signal?: AbortSignal;
}

export async function listSystemNotifications({
  limit = 30,
  cursor,
  unreadOnly,
  signal,
}: ListOptions): Promise<SystemNotificationPage> {
  const query = new URLSearchParams({
    limit: String(limit),
    ...(cursor && { cursor }),
    ...(unreadOnly && { unreadOnly: '1' }),
  });
  const page = asRecord(await apiFetch(`/system-notifications?${query}`, { signal }));
  return {
    notifications: recordsOf(page.notifications).map(readNotification),
    nextCursor: toText(page.nextCursor) || undefined,
    counts: readCounts(page),
  };
}

export const getSystemNotificationCounts = async (): Promise<SystemNotificationCounts> =>
  readCounts(await apiFetch('/system-notifications/unread-count'));

/** These requests resolve with the number of notifications that are still unread. */
export const markSystemNotificationRead = (key: string) => change(`${pathOf(key)}/read`);
export const markAllSystemNotificationsRead = () => change('/system-notifications/read-all');
export const hideSystemNotification = (key: string) => change(`${pathOf(key)}/hide`);

export async function deleteAllSystemNotifications(): Promise<number> {
  return toNumber(asRecord(await apiFetch('/system-notifications', { method: 'DELETE' })).deleted);
}

/** Reports that a notification was shown or clicked. */
export async function reportSystemNotificationAction(key: string, action: 'shown' | 'click'): Promise<void> {
  try {
    await post(`${pathOf(key)}/action`, { action });
  } catch {
    // Only the service's statistics miss the report.
  }
}

const pathOf = (key: string) => `/system-notifications/${encodeURIComponent(key)}`;

const post = (path: string, fields: object = {}) =>
  apiFetch(path, { method: 'POST', body: JSON.stringify({ ...fields, source: 'notifications_page' }) });

const change = async (path: string): Promise<number> => toNumber(asRecord(await post(path)).unreadCount);

function readCounts(reply: unknown): SystemNotificationCounts {
  const { unreadCount, totalCount } = asRecord(reply);
  return { unread: toNumber(unreadCount), total: toNumber(totalCount) };
}

function readNotification(record: Record<string, unknown>): SystemNotification {
  const data = isRecord(record.data) ? record.data : {};
  const text = (value: unknown) => toText(value) ?? '';
  return {
    key: text(record.notificationId) || text(record.id),
    title: text(record.title),
    body: text(record.body),
    readAt: text(record.readAt) || null,
    at: text(record.sentAt) || text(record.createdAt),
    actionUrl: text(record.actionUrl).trim() || text(data.actionUrl).trim(),
    kind: text(data.kind) || text(data.type),
  };
}
