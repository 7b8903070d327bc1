import { getStoredAccountAuthToken } from '../../core/account/stored-accounts';
import { apiFetch } from '../../core/api/api-fetch';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { asRecord, listIn, recordsOf, toTrimmedString } from '../../core/text/values';
import { type AlertLocationShare, parseLocationShare } from './emergency-alert';

/** A reason for an alert that the sender can choose. */
export interface EmergencyTemplate {
  id: string;
  title: string;
  description: string;
}

interface AlertRequest {
  recipientId: string;
  /** "other" when the sender writes the reason. */
  templateId: string;
  /** All attempts to send one alert carry the same id, so that the service raises it only once. */
  requestId: string;
  title: string;
  description: string;
  location?: { lat: number; lng: number; accuracy?: number; measuredAt: string; refreshToken: string };
}

export async function getEmergencyAlertTemplates(): Promise<EmergencyTemplate[]> {
  const templates = listIn(await apiFetch('/emergency-alerts/templates'), 'templates');
  if (!templates) throw new Error('An answer without templates');
  return recordsOf(templates).map(({ id, title, description }) => ({
    id: toTrimmedString(id),
    title: toTrimmedString(title),
    description: toTrimmedString(description),
  }));
}

/** Raises an alert. Resolves with the sender's live location if the service shares it. */
export async function sendEmergencyAlert(request: AlertRequest): Promise<AlertLocationShare | undefined> {
  const { alert } = asRecord(await apiFetch('/emergency-alerts', { method: 'POST', body: JSON.stringify(request) }));
  return parseLocationShare(asRecord(alert).locationShare);
}

/**
 * Tells the service that the user has closed an alert. `id` keeps the prefix it was received with. A phone also shows
 * alerts for its other accounts; such a dismissal needs the session of that account.
 */
export async function dismissEmergencyAlert(id: string, recipientId = getSignedInUserId()): Promise<void> {
  const path = `/emergency-alerts/${encodeURIComponent(id)}/dismiss`;
  const isForOther = recipientId !== null && recipientId !== getSignedInUserId();
  const token = isForOther ? await getStoredAccountAuthToken(recipientId).catch(() => null) : null;
  await apiFetch(path, { method: 'POST', as: token ? { token } : 'user' });
}

/**
 * The alerts that are still active for an account of this device, the most urgent first. Fails without a list: the
 * sign-in page of a public network must not count as an empty one.
 */
export async function getPendingEmergencyAlerts(
  timeoutMs?: number,
  accountId = getSignedInUserId(),
): Promise<Record<string, unknown>[]> {
  const isOther = accountId !== null && accountId !== getSignedInUserId();
  const token = isOther ? await getStoredAccountAuthToken(accountId) : null;
  if (isOther && !token) throw new Error('The account is not on this device');
  const as = token ? { token } : 'user';
  const alerts = listIn(await apiFetch('/emergency-alerts/pending', { timeoutMs, as }), 'alerts');
  if (!alerts) throw new Error('An answer without alerts');
  return recordsOf(alerts);
}
