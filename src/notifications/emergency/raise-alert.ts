import { emitAppEvent } from '../../core/events';
import { isCovered } from '../../ui/layers/covers';
import { isSameAlert, showAlert } from './alert-slot';
import { isEmergencyDismissed } from './dismissed-alerts';
import { type EmergencyAlert, parseEmergencyAlert } from './emergency-alert';
import { readPendingAlerts } from './emergency-intake';

/** Nobody should wait longer for a call for help. */
const ANSWER_LIMIT_MS = 3000;

/** Shows the alert that a record holds. Returns false when the record holds no active alert. */
export function raiseAlert(record: unknown): boolean {
  const alert = parseEmergencyAlert(record);
  if (alert) void takeOver(alert);
  return alert !== null;
}

/**
 * Shows an alert over the chat list. If the main screen is still starting, the alert appears as soon as it is ready. An
 * alert that comes hours late is shown only if it is still active.
 */
export async function takeOver(alert: EmergencyAlert): Promise<void> {
  if (alert.mayBeOver && !(await isStillWanted(alert))) return;
  showAlert(alert);
  // Nobody has asked for the alert, so a dialog or a recording goes on below it.
  if (!isCovered()) emitAppEvent('chat-open-home');
}

/** Asks the service. Without its answer, the alert counts as active. */
async function isStillWanted(alert: EmergencyAlert): Promise<boolean> {
  const { id, recipientId } = alert;
  if (!id) return true;
  const active = await readPendingAlerts(ANSWER_LIMIT_MS, recipientId).catch(() => null);
  if (isEmergencyDismissed(id)) return false;
  return !active || active.some((other) => isSameAlert(other, alert));
}
