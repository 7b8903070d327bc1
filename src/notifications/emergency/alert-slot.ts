/** The alert on screen, the alerts that wait behind it, and the ways in which they end. */

import { create } from 'zustand';
import { emitAppEvent } from '../../core/events';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { dismissNativeEmergencyAlert } from '../../platform/phone/emergency';
import { recordNotificationAudit } from '../notifications-api';
import { bareAlertId } from '../push-content/push-data';
import type { NotificationActionReport } from '../push-content/push-keys';
import { closeAlertNotification } from '../worker-notifications';
import { isEmergencyDismissed, markEmergencyDismissed } from './dismissed-alerts';
import { type EmergencyAlert, readAlertId } from './emergency-alert';
import { dismissEmergencyAlert } from './emergency-alerts-api';

interface AlertSlot {
  alert: EmergencyAlert | null;
  /** The alerts that appear when the present one is closed, the next one first. */
  waiting: readonly EmergencyAlert[];
  /** Ends the siren; null while the siren is silent. */
  stopSiren: (() => void) | null;
}

export const useAlertSlot = create<AlertSlot>()(() => ({ alert: null, waiting: [], stopSiren: null }));

/** The alert on screen and those behind it. */
export function heldAlerts(): EmergencyAlert[] {
  const { alert, waiting } = useAlertSlot.getState();
  return [...(alert ? [alert] : []), ...waiting];
}

/** Shows an alert over the one on screen, which returns afterwards. A second copy of an alert does not prolong it. */
export function showAlert(alert: EmergencyAlert): void {
  const held = heldAlerts();
  const expiresAt = held.find((other) => isSameAlert(other, alert))?.expiresAt ?? alert.expiresAt;
  useAlertSlot.setState({
    alert: { ...alert, expiresAt },
    waiting: held.filter((other) => !isSameAlert(other, alert)),
  });
}

/** Shows the alerts one after the other, as soon as no other alert is on screen. */
export function queueAlerts(alerts: readonly EmergencyAlert[]): void {
  const { alert: shown, waiting } = useAlertSlot.getState();
  const added = alerts.filter((alert) => !heldAlerts().some((other) => isSameAlert(other, alert)));
  useAlertSlot.setState({ waiting: [...waiting, ...added] });
  if (!shown) showNext();
}

/**
 * Removes alerts that are over at the service. They do not count as closed by the user, so they return if the service
 * lists them again.
 */
export function removeAlerts(alerts: readonly EmergencyAlert[]): void {
  const isLeft = (alert: EmergencyAlert) => !alerts.some((other) => isSameAlert(other, alert));
  const { alert: shown, waiting } = useAlertSlot.getState();
  useAlertSlot.setState({ waiting: waiting.filter(isLeft) });
  if (shown && !isLeft(shown)) showNext();
  for (const { id } of alerts) if (id) closeOnDevice(id);
}

/** Ends the siren; the alert stays. */
export function silenceAlert(): void {
  const { stopSiren } = useAlertSlot.getState();
  useAlertSlot.setState({ stopSiren: null });
  stopSiren?.();
}

export function clearAlerts(): void {
  silenceAlert();
  useAlertSlot.setState({ alert: null, waiting: [] });
}

/** Replaces the alert on screen by the next one that is not over. */
function showNext(): void {
  silenceAlert();
  const isActive = ({ id, expiresAt }: EmergencyAlert) =>
    !(id && isEmergencyDismissed(id)) && (!expiresAt || expiresAt > Date.now());
  const [next = null, ...waiting] = useAlertSlot.getState().waiting.filter(isActive);
  useAlertSlot.setState({ alert: next, waiting });
}

/** Whether two records are about the same alert. One alert can come over the socket, by push and from the service. */
export const isSameAlert = (one: EmergencyAlert, other: EmergencyAlert): boolean =>
  one.id && other.id
    ? bareAlertId(one.id) === bareAlertId(other.id)
    : one.title === other.title && one.content === other.content;

/** Closes the alert on screen for good, because the user closed it or its time is over. */
export function dismissActiveEmergencyAlert(): void {
  const { alert } = useAlertSlot.getState();
  if (alert?.id) {
    markEmergencyDismissed(alert.id);
    closeOnDevice(alert.id);
    if (alert.source === 'user') dismissEmergencyAlert(alert.id, alert.recipientId).catch(ignoreRefusal);
    reportAlert(alert.id, { action: 'dismiss', source: 'modal' });
    tellClosed(alert);
  }
  showNext();
}

/** Whoever has closed an alert unread, or comes too late for it, still has to learn what it said. */
export function tellClosed({ id, source, title, content, at = '', ...sender }: EmergencyAlert): void {
  if (!id) return;
  const { senderId, senderUsername = 'Пользователь', recipientId } = sender;
  // From here, nobody can write to the people of another account.
  const userId = !recipientId || recipientId === getSignedInUserId() ? senderId : undefined;
  const text = `${source === 'user' ? `${senderUsername}: ` : ''}${title}. ${content}`;
  // It may have been on screen for hours.
  emitAppEvent('chat-alert-closed', { alertId: id, userId, text, at: Date.parse(at) || Date.now() });
}

/** Handles an alert that its sender has withdrawn. A record without an id means the alert on screen. */
export function cancelAlert(record: unknown): void {
  const id = bareAlertId(readAlertId(record) ?? '');
  if (id) {
    markEmergencyDismissed(id);
    closeOnDevice(id);
  }
  const { alert } = useAlertSlot.getState();
  const shownId = bareAlertId(alert?.id ?? '');
  if (!alert || (id && shownId && id !== shownId)) return;
  showNext();
  reportAlert(shownId || id, { action: 'cancelled', source: 'realtime' });
}

/** Closes an alert on the phone's own alert screen and among the notifications. */
function closeOnDevice(id: string): void {
  void dismissNativeEmergencyAlert(id);
  void closeAlertNotification(id);
}

/** Closes the alert on screen when the user has closed it in another tab. */
export function followOtherTabs(): void {
  const id = useAlertSlot.getState().alert?.id;
  if (id && isEmergencyDismissed(id)) showNext();
}

export const reportAlert = (id: string, report: Pick<NotificationActionReport, 'action' | 'source'>): void => {
  const alertId = bareAlertId(id);
  void recordNotificationAudit({ notificationId: `emergency:${alertId}`, alertId, type: 'emergency_alert', ...report });
};

function ignoreRefusal() {
  // The next check of the pending alerts repeats the dismissal.
}
