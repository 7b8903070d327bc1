import { emitAppEvent } from '../../core/events';
import { showAlert } from './alert-slot';
import { type EmergencyAlert, parseEmergencyAlert } from './emergency-alert';

/** Shows the alert that a record speaks of; false when it speaks of none that holds. */
export function raiseAlert(record: unknown): boolean {
  const alert = parseEmergencyAlert(record);
  if (alert) takeOver(alert);
  return alert !== null;
}

/** Shows an alert over the list of chats. A main screen that is still starting shows it as soon as it stands. */
export function takeOver(alert: EmergencyAlert): void {
  showAlert(alert);
  emitAppEvent('chat-open-home');
}
