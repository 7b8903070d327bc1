import { create } from 'zustand';
import { addSocketHandlers } from '../../core/realtime/realtime-sync';
import { createChanges } from '../../core/stores/changes';
import { asRecord, toText } from '../../core/text/values';
import { runWhenIdle } from '../../platform/browser/idle';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { getSystemNotificationCounts, reportSystemNotificationAction } from './system-notifications-api';

export const NO_NOTIFICATIONS = { unread: 0, total: 0 };

/** The numbers of unread and of all notifications in the service's inbox. */
export const useNotificationCounts = create(() => NO_NOTIFICATIONS);

/** What has changed the counts on this device. An answer that was requested earlier must not undo it. */
export const countChanges = createChanges({
  read: useNotificationCounts.getState,
  show: (counts) => useNotificationCounts.setState(counts),
});

/** Keeps the counts current and shows new notifications. Returns the function that stops this. */
export function watchNotificationCounts(): () => void {
  let isOver = false;
  runWhenIdle(() => !isOver && void refreshSystemNotificationCounts());
  const stop = addSocketHandlers({
    // Notifications that came while the socket was disconnected were not announced.
    connect: () => void refreshSystemNotificationCounts(),
    'system-notification:new': announceNotification,
    'system-notification:delete': () => void refreshSystemNotificationCounts(),
  });
  return () => {
    isOver = true;
    stop();
    useNotificationCounts.setState(NO_NOTIFICATIONS);
  };
}

async function refreshSystemNotificationCounts(): Promise<void> {
  const take = countChanges.ask();
  try {
    take(await getSystemNotificationCounts());
  } catch {
    // The old counts stay until the next event.
  }
}

function announceNotification(payload: unknown): void {
  const event = asRecord(payload);
  const id = toText(event.notificationId);
  const title = toText(event.title);
  const body = toText(event.body);

  const { unread, total } = useNotificationCounts.getState();
  countChanges.confirm((counts) => ({
    unread: Math.max(counts.unread, unread + 1),
    total: Math.max(counts.total, total + 1),
  }));
  if (id) void reportSystemNotificationAction(id, 'shown');
  if (!title && !body) return;
  showInAppToast({ id, title: title || 'Уведомление', body });
}
