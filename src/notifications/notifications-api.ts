import { apiFetch } from '../core/api/api-fetch';
import { socketApiRequest } from '../core/api/socket-request';
import type { RequestMethod } from './push-content/interactive-block';
import type { NotificationActionReport } from './push-content/push-keys';

/** Sends the request of a button or an answer field. */
export async function requestNotificationAction(
  method: RequestMethod = 'POST',
  path: string,
  body: Record<string, unknown>,
): Promise<void> {
  await socketApiRequest({ method, path, body });
}

/** Reports what happened to a notification. */
export async function recordNotificationAudit(report: NotificationActionReport): Promise<void> {
  if (!report.notificationId && !report.alertId) return;
  try {
    await apiFetch('/notifications/actions', { method: 'POST', body: JSON.stringify(report) });
  } catch {
    // Only the service's statistics miss the report.
  }
}
