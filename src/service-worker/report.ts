import { type PushData, pushText } from '../notifications/push-data';
import { type NotificationActionReport, reportIdsOf } from '../notifications/push-keys';

/** Tells the service what became of a notification. Only its statistics miss a report that fails. */
export async function recordNotificationAction(
  action: NotificationActionReport['action'],
  data: PushData,
): Promise<void> {
  const ids = reportIdsOf(data);
  if (!ids.notificationId && !ids.alertId) return;
  const report: NotificationActionReport = { ...ids, type: pushText(data, 'type'), action, source: 'service_worker' };
  try {
    await fetch('/api/chat/notifications/actions', {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(report),
    });
  } catch {
    // See above.
  }
}
