import { postForAccount } from '../core/api/account-fetch';
import { ApiError } from '../core/api/api-errors';
import { apiFetch } from '../core/api/api-fetch';
import { socketApiRequest } from '../core/api/socket-request';
import { asRecord, toTrimmedString } from '../core/text/values';
import type { RequestMethod } from './interactive-block';
import type { NotificationActionReport } from './push-keys';

/** Where pushes reach this device, and how. */
export interface PushTokenRegistration {
  token: string;
  /** The phone's push service, standard pushes to a browser, or the vendor's own client there. */
  provider: 'fcm' | 'webpush' | 'webfcm';
  deviceId: string;
  preferred: boolean;
  dataOnly?: boolean;
  nativePushKey?: string;
  userId?: string;
}

/** What the service can send to browsers. */
export interface PushConfig {
  publicKey: string;
  webfcm: { configured: boolean; projectId: string };
}

/** Null for a service that knows no pushes to browsers. */
export async function fetchPushConfig(): Promise<PushConfig | null> {
  try {
    const { webpush, webfcm } = asRecord(await apiFetch('/push/config', { cache: 'no-store' }));
    const { configured, projectId } = asRecord(webfcm);
    return {
      publicKey: toTrimmedString(asRecord(webpush).publicKey),
      webfcm: { configured: configured === true, projectId: toTrimmedString(projectId) },
    };
  } catch (error) {
    if (error instanceof ApiError && error.status === 404) return null;
    throw error;
  }
}

/** Registers the device for the signed-in user. */
export async function savePushToken(registration: PushTokenRegistration): Promise<void> {
  await socketApiRequest({ method: 'POST', path: '/push/token', body: { ...registration } });
}

/** The same for any account of the device, whose own token speaks for it. Fails with the `status` of a refusal. */
export async function postPushTokenForAccount(
  { userId: _own, ...registration }: PushTokenRegistration,
  accountToken: string,
): Promise<void> {
  const reply = await postForAccount(accountToken, '/push/token', registration);
  if (!reply.ok) throw new ApiError(`push token registration failed (${reply.status})`, reply.status);
}

/** Asks what a button or the field of an interactive notification stands for. */
export async function requestNotificationAction(
  method: RequestMethod = 'POST',
  path: string,
  body: Record<string, unknown>,
): Promise<void> {
  await socketApiRequest({ method, path, body });
}

/** Tells the service what became of a notification. Only its statistics miss a report that fails. */
export async function recordNotificationAudit(report: NotificationActionReport): Promise<void> {
  if (!report.notificationId && !report.alertId) return;
  try {
    await apiFetch('/notifications/actions', { method: 'POST', body: JSON.stringify(report) });
  } catch {
    // See above.
  }
}
