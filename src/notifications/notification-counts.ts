import { create } from 'zustand';
import { apiFetch } from '../core/api/api-fetch';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { asRecord, toNumber, toText } from '../core/text/values';
import { showInAppToast } from '../ui/layers/in-app-toast';

const NONE = { unread: 0, total: 0 };

/** How many notifications of the service the user has. */
export const useNotificationCounts = create(() => NONE);

/** Counts them, and shows new ones, until it is stopped. */
export function watchNotificationCounts(): () => void {
  void refreshSystemNotificationCounts();
  const stop = addSocketHandlers({
    'system-notification:new': announceNotification,
    'system-notification:delete': () => void refreshSystemNotificationCounts(),
  });
  return () => {
    stop();
    useNotificationCounts.setState(NONE);
  };
}

async function refreshSystemNotificationCounts(): Promise<void> {
  const isSameUser = watchSignedInUser();
  try {
    const { unreadCount, totalCount } = asRecord(await apiFetch('/system-notifications/unread-count'));
    if (!isSameUser()) return;
    useNotificationCounts.setState({ unread: toNumber(unreadCount), total: toNumber(totalCount) });
  } catch {
    // The old numbers stay until the next event.
  }
}

function announceNotification(payload: unknown): void {
  const event = asRecord(payload);
  const id = toText(event.notificationId);
  const title = toText(event.title);
  const body = toText(event.body);

  useNotificationCounts.setState(({ unread, total }) => ({ unread: unread + 1, total: total + 1 }));
  if (id) void reportShown(id);
  if (!title && !body) return;
  showInAppToast({
    id: id || `system-notification:${Date.now()}`,
    chatId: '',
    chatName: title || 'Уведомление',
    body: body ?? '',
  });
}

async function reportShown(id: string): Promise<void> {
  const body = JSON.stringify({ action: 'shown', source: 'notifications_page' });
  await apiFetch(`/system-notifications/${encodeURIComponent(id)}/action`, { method: 'POST', body }).catch(() => {
    // Only the service's statistics miss it.
  });
}
