import { create } from 'zustand';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { asRecord, toText } from '../core/text/values';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { getSystemNotificationCounts, reportSystemNotificationAction } from './system-notifications-api';

const NONE = { unread: 0, total: 0 };

/** How many notifications of the service the user has. */
export const useNotificationCounts = create(() => NONE);

/** Counts them, and shows new ones, until it is stopped. */
export function watchNotificationCounts(): () => void {
  void refreshSystemNotificationCounts();
  const stop = addSocketHandlers({
    // Nobody told of those that came without a connection.
    connect: () => void refreshSystemNotificationCounts(),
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
    const counts = await getSystemNotificationCounts();
    if (isSameUser()) useNotificationCounts.setState(counts);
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
  if (id) void reportSystemNotificationAction(id, 'shown');
  if (!title && !body) return;
  showInAppToast({ id, title: title || 'Уведомление', body });
}
