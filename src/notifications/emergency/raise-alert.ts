import { emitAppEvent } from '../../core/events';
import { showAlert } from './alert-slot';
import { type EmergencyAlert, parseEmergencyAlert } from './emergency-alert';

/** Shows the alert that a record holds. Returns false when the record holds no active alert. */
export function raiseAlert(record: unknown): boolean {
  const alert = parseEmergencyAlert(record);
  if (alert) takeOver(alert);
  return alert !== null;
}

/**
 * Shows an alert over the chat list. If the main screen is still starting, the alert appears as soon as it is ready.
 */
export function takeOver(alert: EmergencyAlert): void {
  showAlert(alert);
  emitAppEvent('chat-open-home');
}
