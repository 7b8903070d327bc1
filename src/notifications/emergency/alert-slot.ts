/** The alert on screen, and the ways in which it ends. There is at most one. */

import { create } from 'zustand';
import { onAccountReset } from '../../core/session';
import { dismissNativeEmergencyAlert } from '../../platform/emergency';
import { recordNotificationAudit } from '../notifications-api';
import { bareAlertId } from '../push-data';
import type { NotificationActionReport } from '../push-keys';
import { closeAlertNotification } from '../worker-notifications';
import { isEmergencyDismissed, markEmergencyDismissed } from './dismissed-alerts';
import { type EmergencyAlert, readAlertId } from './emergency-alert';
import { dismissEmergencyAlert } from './emergency-alerts-api';

interface AlertSlot {
  alert: EmergencyAlert | null;
  /** Ends the siren; null while the siren is silent. */
  stopSiren: (() => void) | null;
}

export const useAlertSlot = create<AlertSlot>()(() => ({ alert: null, stopSiren: null }));

/** Shows an alert. It replaces the one on screen. */
export const showAlert = (alert: EmergencyAlert): void => useAlertSlot.setState({ alert });

/** Ends the siren; the alert stays. */
export function silenceAlert(): void {
  const { stopSiren } = useAlertSlot.getState();
  useAlertSlot.setState({ stopSiren: null });
  stopSiren?.();
}

export function clearAlert(): void {
  silenceAlert();
  useAlertSlot.setState({ alert: null });
}
onAccountReset(clearAlert);

/** Closes the alert on screen for good, because the user closed it or its time is over. */
export function dismissActiveEmergencyAlert(): void {
  const { alert } = useAlertSlot.getState();
  if (alert?.id) {
    markEmergencyDismissed(alert.id);
    void dismissNativeEmergencyAlert(alert.id);
    void closeAlertNotification(alert.id);
    if (alert.source === 'user') dismissEmergencyAlert(alert.id, alert.recipientId).catch(ignoreRefusal);
    reportAlert(alert.id, { action: 'dismiss', source: 'modal' });
  }
  clearAlert();
}

/** Handles an alert that its sender has withdrawn. A record without an id means the alert on screen. */
export function cancelAlert(record: unknown): void {
  const id = bareAlertId(readAlertId(record) ?? '');
  if (id) {
    markEmergencyDismissed(id);
    void dismissNativeEmergencyAlert(id);
    void closeAlertNotification(id);
  }
  const { alert } = useAlertSlot.getState();
  const shownId = bareAlertId(alert?.id ?? '');
  if (!alert || (id && shownId && id !== shownId)) return;
  clearAlert();
  reportAlert(shownId || id, { action: 'cancelled', source: 'realtime' });
}

/** Closes the alert on screen when the user has closed it in another tab. */
export function followOtherTabs(): void {
  const id = useAlertSlot.getState().alert?.id;
  if (id && isEmergencyDismissed(id)) clearAlert();
}

export const reportAlert = (id: string, report: Pick<NotificationActionReport, 'action' | 'source'>): void => {
  const alertId = bareAlertId(id);
  void recordNotificationAudit({ notificationId: `emergency:${alertId}`, alertId, type: 'emergency_alert', ...report });
};

function ignoreRefusal() {
  // The next check of the pending alerts repeats the dismissal.
}
