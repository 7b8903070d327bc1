import { getStoredAccountAuthToken } from '../../core/account/stored-accounts';
import { postForAccount } from '../../core/api/account-fetch';
import { apiFetch } from '../../core/api/api-fetch';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { asRecord, recordsOf, toTrimmedString } from '../../core/text/values';
import { type AlertLocationShare, parseLocationShare } from './emergency-alert';

/** A reason for an alert that the sender can choose. */
export interface EmergencyTemplate {
  id: string;
  title: string;
  description: string;
}

export interface AlertRequest {
  recipientId: string;
  /** "other" for the sender's own words. */
  templateId: string;
  /** The same for every try to send one alert, so that it is raised once. */
  requestId: string;
  title: string;
  description: string;
  location?: { lat: number; lng: number; accuracy?: number; measuredAt: string; refreshToken: string };
}

export async function getEmergencyAlertTemplates(): Promise<EmergencyTemplate[]> {
  const { templates } = asRecord(await apiFetch('/emergency-alerts/templates'));
  if (!Array.isArray(templates)) throw new Error('An answer without templates');
  return recordsOf(templates).map(({ id, title, description }) => ({
    id: toTrimmedString(id),
    title: toTrimmedString(title),
    description: toTrimmedString(description),
  }));
}

/** Raises an alert; resolves with the sender's moving position as the service has begun to show it, if it has. */
export async function sendEmergencyAlert(request: AlertRequest): Promise<AlertLocationShare | undefined> {
  const { alert } = asRecord(await apiFetch('/emergency-alerts', { method: 'POST', body: JSON.stringify(request) }));
  return parseLocationShare(asRecord(alert).locationShare);
}

/**
 * Tells the service that a person's alert was closed; `id` as the alert came with it. A phone also shows the alerts to
 * accounts that are not in use, which only their addressee can close.
 */
export async function dismissEmergencyAlert(id: string, recipientId = getSignedInUserId()): Promise<void> {
  const path = `/emergency-alerts/${encodeURIComponent(id)}/dismiss`;
  const isForOther = recipientId !== null && recipientId !== getSignedInUserId();
  const accountToken = isForOther ? await getStoredAccountAuthToken(recipientId) : null;
  await (accountToken ? postForAccount(accountToken, path) : apiFetch(path, { method: 'POST' }));
}

/** The alerts that still hold for the user, the most urgent first. */
export async function getPendingEmergencyAlerts(): Promise<Record<string, unknown>[]> {
  return recordsOf(asRecord(await apiFetch('/emergency-alerts/pending')).alerts);
}
