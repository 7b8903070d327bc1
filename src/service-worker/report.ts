import { type PushData, pushText } from '../notifications/push-content/push-data';
import { type NotificationActionReport, reportIdsOf } from '../notifications/push-content/push-keys';

/** Reports to the service what happened to a notification. A failed report only affects statistics. */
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
    // A failed report only affects statistics.
  }
}
