import { apiFetch } from '../core/api/api-fetch';
import type { NotificationActionReport } from './push-keys';

/** Tells the service what became of a notification. Only its statistics miss a report that fails. */
export async function recordNotificationAudit(report: NotificationActionReport): Promise<void> {
  if (!report.notificationId && !report.alertId) return;
  try {
    await apiFetch('/notifications/actions', { method: 'POST', body: JSON.stringify(report) });
  } catch {
    // See above.
  }
}
