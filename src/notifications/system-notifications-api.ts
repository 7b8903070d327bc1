import { apiFetch } from '../core/api/api-fetch';
import { asRecord, toNumber } from '../core/text/values';

/** How many notifications of the service there are for the user. */
export async function countSystemNotifications(): Promise<{ unread: number; total: number }> {
  const { unreadCount, totalCount } = asRecord(await apiFetch('/system-notifications/unread-count'));
  return { unread: toNumber(unreadCount), total: toNumber(totalCount) };
}

/** Tells the service, for its statistics, that the user has seen a notification. */
export async function reportNotificationShown(id: string): Promise<void> {
  const body = JSON.stringify({ action: 'shown', source: 'notifications_page' });
  await apiFetch(`/system-notifications/${encodeURIComponent(id)}/action`, { method: 'POST', body });
}
