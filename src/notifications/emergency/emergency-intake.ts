/** Receives alerts over the socket, and asks the service for alerts that the user has missed. */

import { onAppEvent } from '../../core/events';
import { addSocketHandlers } from '../../core/realtime/realtime-sync';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { asRecord, toTrimmedString } from '../../core/text/values';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import {
  cancelAlert,
  followOtherTabs,
  heldAlerts,
  isSameAlert,
  queueAlerts,
  removeAlerts,
  showAlert,
  tellClosed,
  useAlertSlot,
} from './alert-slot';
import { isEmergencyDismissed, onDismissedElsewhere } from './dismissed-alerts';
import { type EmergencyAlert, parseEmergencyAlert, readAlertId } from './emergency-alert';
import { dismissEmergencyAlert, getPendingEmergencyAlerts } from './emergency-alerts-api';

/** Shows and ends alerts. Returns the function that stops this. */
export function watchEmergencyAlerts(): () => void {
  let isOver = false;
  let listed: readonly EmergencyAlert[] = [];
  const lookForPending = async () => {
    const held = heldAlerts().filter((alert) => isExpectedIn(listed, alert));
    const alerts = await readPendingAlerts().catch(() => null);
    if (isOver || !alerts) return;
    listed = alerts;
    // These were withdrawn or ran out while this device was away.
    removeAlerts(held.filter((alert) => !alerts.some((other) => isSameAlert(other, alert))));
    queueAlerts(alerts);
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

/**
 * Whether the service lists this alert for as long as it is active. That is certain for alerts of people to this user.
 * Alerts of the service itself may come by push alone, so they must have been in the list before.
 */
function isExpectedIn(listed: readonly EmergencyAlert[], alert: EmergencyAlert): boolean {
  const { id, source, recipientId = getSignedInUserId() } = alert;
  if (!id || recipientId !== getSignedInUserId()) return false;
  return source === 'user' || listed.some((other) => isSameAlert(other, alert));
}

/** The alerts that are still active at the service, except those that were closed on this device. */
export async function readPendingAlerts(timeoutMs?: number, accountId?: string): Promise<EmergencyAlert[]> {
  const records = await getPendingEmergencyAlerts(timeoutMs, accountId);
  for (const record of records) repeatDismissal(record, accountId);
  return records
    .map((record) => parseEmergencyAlert({ ...record, type: 'emergency_alert' }))
    .filter((alert) => alert !== null);
}

/**
 * Repeats a dismissal that did not reach the service. Without it the alert goes on at the user's other devices and at
 * the sender.
 */
function repeatDismissal(record: Record<string, unknown>, accountId?: string): void {
  const id = readAlertId(record);
  const isDismissed = record.source === 'user' && id && isEmergencyDismissed(id);
  if (isDismissed) dismissEmergencyAlert(id, accountId).catch(ignoreRefusal);
}

/** Handles an alert that the user has closed on the phone's own alert screen. Only this page can tell the service. */
function handleClosedInShell(detail: { id?: string; recipientId?: string } | undefined): void {
  if (!detail?.id) return;
  const { alert } = useAlertSlot.getState();
  const shown = alert?.id === detail.id ? alert : null;
  if (shown) tellClosed(shown);
  const recipientId = detail.recipientId ?? shown?.recipientId;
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
