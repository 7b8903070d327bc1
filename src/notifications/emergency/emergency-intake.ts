/** Alerts that the service tells of while the app is open, and those that it has kept for the user. */

import { onAppEvent } from '../../core/events';
import { addSocketHandlers } from '../../core/realtime/realtime-sync';
import { asRecord, toTrimmedString } from '../../core/text/values';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { cancelAlert, followOtherTabs, showAlert, useAlertSlot } from './alert-slot';
import { isEmergencyDismissed, onDismissedElsewhere } from './dismissed-alerts';
import { type EmergencyAlert, parseEmergencyAlert, readAlertId } from './emergency-alert';
import { dismissEmergencyAlert, getPendingEmergencyAlerts } from './emergency-alerts-api';

/** Raises and ends alerts until it is stopped. */
export function watchEmergencyAlerts(): () => void {
  let isOver = false;
  const lookForPending = async () => {
    const [alert] = await readPendingAlerts().catch(() => []);
    if (alert && !isOver && !useAlertSlot.getState().alert) showAlert(alert);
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

/** The alerts that the service has kept for the user, without those that were closed here. */
export async function readPendingAlerts(): Promise<EmergencyAlert[]> {
  const records = await getPendingEmergencyAlerts();
  records.forEach(repeatDismissal);
  return records
    .map((record) => parseEmergencyAlert({ ...record, type: 'emergency_alert' }))
    .filter((alert) => alert !== null);
}

/** An alert that was closed while the service could not be reached still frightens other devices, and its sender. */
function repeatDismissal(record: Record<string, unknown>): void {
  const id = readAlertId(record);
  if (record.source === 'user' && id && isEmergencyDismissed(id)) dismissEmergencyAlert(id).catch(ignoreRefusal);
}

/** The user has closed the alert on the phone's own screen, which only this page can tell the service. */
function handleClosedInShell(detail: { id?: string; recipientId?: string } | undefined): void {
  if (!detail?.id) return;
  const { alert } = useAlertSlot.getState();
  const recipientId = detail.recipientId ?? (alert?.id === detail.id ? alert.recipientId : undefined);
  cancelAlert(detail);
  if (!detail.id.startsWith('user:')) return;
  dismissEmergencyAlert(detail.id, recipientId).catch(ignoreRefusal);
}

function ignoreRefusal() {
  // The next look at what is pending tells it again.
}

function showResponse(payload: unknown): void {
  const { id, response } = asRecord(payload);
  const text = toTrimmedString(response);
  if (text) showInAppToast({ id: `emergency-response-${toTrimmedString(id)}`, body: `Ответ на тревогу: ${text}` });
}
