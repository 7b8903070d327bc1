import { apiFetch } from '../../core/api/api-fetch';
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

/** Tells the service that a person's alert was closed; `id` as the alert came with it. */
export async function dismissEmergencyAlert(id: string): Promise<void> {
  await apiFetch(`/emergency-alerts/${encodeURIComponent(id)}/dismiss`, { method: 'POST' });
}

/** The alerts that still hold for the user, the most urgent first. */
export async function getPendingEmergencyAlerts(): Promise<Record<string, unknown>[]> {
  return recordsOf(asRecord(await apiFetch('/emergency-alerts/pending')).alerts);
}
