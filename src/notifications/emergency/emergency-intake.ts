/** Receives alerts over the socket, and asks the service for alerts that the user has missed. */

import { onAppEvent } from '../../core/events';
import { addSocketHandlers } from '../../core/realtime/realtime-sync';
import { asRecord, toTrimmedString } from '../../core/text/values';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { cancelAlert, followOtherTabs, queueAlerts, showAlert, useAlertSlot } from './alert-slot';
import { isEmergencyDismissed, onDismissedElsewhere } from './dismissed-alerts';
import { type EmergencyAlert, parseEmergencyAlert, readAlertId } from './emergency-alert';
import { dismissEmergencyAlert, getPendingEmergencyAlerts } from './emergency-alerts-api';

/** Shows and ends alerts. Returns the function that stops this. */
export function watchEmergencyAlerts(): () => void {
  let isOver = false;
  const lookForPending = async () => {
    const alerts = await readPendingAlerts().catch(() => []);
    if (!isOver) queueAlerts(alerts);
  };
  const look = () => void lookForPending();

  const stops = [
    addSocketHandlers({
      connect: look,
      'emergency:alert': (payload) => {
        const alert = parseEmergencyAlert(payload);
        if (alert) showAlert(alert);
      },
      'emergency:cancel': cancelAlert,
      'emergency:response': showResponse,
    }),
    onAppEvent('chatEmergencyClosed', handleClosedInShell),
    onAppEvent('chatEmergencyCancelled', (detail) => detail && cancelAlert(detail)),
    onDismissedElsewhere(followOtherTabs),
  ];
  window.addEventListener('focus', look);
  look();
  return () => {
    isOver = true;
    window.removeEventListener('focus', look);
    for (const stop of stops) stop();
  };
}

/** The alerts that are still active at the service, except those that were closed on this device. */
export async function readPendingAlerts(): Promise<EmergencyAlert[]> {
  const records = await getPendingEmergencyAlerts();
  records.forEach(repeatDismissal);
  return records
    .map((record) => parseEmergencyAlert({ ...record, type: 'emergency_alert' }))
    .filter((alert) => alert !== null);
}

/**
 * Repeats a dismissal that did not reach the service. Without it the alert goes on at the user's other devices and at
 * the sender.
 */
function repeatDismissal(record: Record<string, unknown>): void {
  const id = readAlertId(record);
  if (record.source === 'user' && id && isEmergencyDismissed(id)) dismissEmergencyAlert(id).catch(ignoreRefusal);
}

/** Handles an alert that the user has closed on the phone's own alert screen. Only this page can tell the service. */
function handleClosedInShell(detail: { id?: string; recipientId?: string } | undefined): void {
  if (!detail?.id) return;
  const { alert } = useAlertSlot.getState();
  const recipientId = detail.recipientId ?? (alert?.id === detail.id ? alert.recipientId : undefined);
  cancelAlert(detail);
  if (!detail.id.startsWith('user:')) return;
  dismissEmergencyAlert(detail.id, recipientId).catch(ignoreRefusal);
}

function ignoreRefusal() {
  // The next check of the pending alerts repeats the dismissal.
}

function showResponse(payload: unknown): void {
  const { id, response } = asRecord(payload);
  const text = toTrimmedString(response);
  if (text) showInAppToast({ id: `emergency-response-${toTrimmedString(id)}`, body: `Ответ на тревогу: ${text}` });
}
