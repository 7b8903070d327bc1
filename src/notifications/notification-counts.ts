import { useEffect } from 'react';
import { apiFetch } from '../core/api/api-fetch';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { asRecord, toNumber, toText } from '../core/text/values';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { patchShell, readShell } from '../shell/shell-state';

/** Counts the service's notifications, and shows new ones, for as long as somebody is signed in. */
export function useNotificationCounts(isSignedIn: boolean): void {
  useEffect(() => {
    if (!isSignedIn) return;
    void refreshSystemNotificationCounts();
    const stop = addSocketHandlers({
      'system-notification:new': announceNotification,
      'system-notification:delete': () => void refreshSystemNotificationCounts(),
    });
    return () => {
      stop();
      patchShell({ notificationUnreadCount: 0, notificationCount: 0 });
    };
  }, [isSignedIn]);
}

async function refreshSystemNotificationCounts(): Promise<void> {
  const isSameUser = watchSignedInUser();
  try {
    const { unreadCount, totalCount } = asRecord(await apiFetch('/system-notifications/unread-count'));
    if (!isSameUser()) return;
    patchShell({ notificationUnreadCount: toNumber(unreadCount), notificationCount: toNumber(totalCount) });
  } catch {
    // The old numbers stay until the next event.
  }
}

function announceNotification(payload: unknown): void {
  const event = asRecord(payload);
  const id = toText(event.notificationId);
  const title = toText(event.title);
  const body = toText(event.body);

  const { notificationUnreadCount, notificationCount } = readShell();
  patchShell({
    notificationUnreadCount: notificationUnreadCount + 1,
    notificationCount: notificationCount + 1,
  });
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
