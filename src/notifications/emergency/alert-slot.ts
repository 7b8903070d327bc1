/** The one alert that can be on screen, and the ways in which it ends. */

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
  /** Ends the siren; null while none sounds. */
  stopSiren: (() => void) | null;
}

export const useAlertSlot = create<AlertSlot>()(() => ({ alert: null, stopSiren: null }));

/** Shows an alert in place of whichever is on screen. */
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

/** Closes the alert on screen for good: by the user, or because its time is over. */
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

/** Whoever raised an alert has withdrawn it. A record that names none means the one on screen. */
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

/** Another tab has closed alerts: each is closed once for all of them. */
export function followOtherTabs(): void {
  const id = useAlertSlot.getState().alert?.id;
  if (id && isEmergencyDismissed(id)) clearAlert();
}

export const reportAlert = (id: string, report: Pick<NotificationActionReport, 'action' | 'source'>): void => {
  const alertId = bareAlertId(id);
  void recordNotificationAudit({ notificationId: `emergency:${alertId}`, alertId, type: 'emergency_alert', ...report });
};

function ignoreRefusal() {
  // It is told again with the next look at what is pending.
}
