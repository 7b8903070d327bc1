import { create } from 'zustand';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { asRecord, toText } from '../core/text/values';
import { runWhenIdle } from '../platform/idle';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { getSystemNotificationCounts, reportSystemNotificationAction } from './system-notifications-api';

const NONE = { unread: 0, total: 0 };

/** The numbers of unread and of all notifications in the service's inbox. */
export const useNotificationCounts = create(() => NONE);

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
    useNotificationCounts.setState(NONE);
  };
}

async function refreshSystemNotificationCounts(): Promise<void> {
  try {
    const counts = await getSystemNotificationCounts();
    useNotificationCounts.setState(counts);
  } catch {
    // The old counts stay until the next event.
  }
}

function announceNotification(payload: unknown): void {
  const event = asRecord(payload);
  const id = toText(event.notificationId);
  const title = toText(event.title);
  const body = toText(event.body);

  useNotificationCounts.setState(({ unread, total }) => ({ unread: unread + 1, total: total + 1 }));
  if (id) void reportSystemNotificationAction(id, 'shown');
  if (!title && !body) return;
  showInAppToast({ id, title: title || 'Уведомление', body });
}
