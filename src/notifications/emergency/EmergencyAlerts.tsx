import { useEffect } from 'react';
import { clearAlerts, dismissActiveEmergencyAlert, silenceAlert, useAlertSlot } from './alert-slot';
import { EmergencyAlertScreen } from './EmergencyAlertScreen';
import { watchEmergencyAlerts } from './emergency-intake';
import { startEmergencySiren } from './emergency-siren';
import { watchNativeAlerts } from './native-alerts';
import { watchSystemNoticeSources } from './notice-sources';

/** Waits for emergency alerts to a signed-in user, and shows them over everything. */
export function EmergencyAlerts({ userId }: { userId: string }) {
  const alert = useAlertSlot((slot) => slot.alert);
  const isSounding = useAlertSlot(({ stopSiren }) => stopSiren !== null);
  useEffect(() => {
    const stops = [watchEmergencyAlerts(), watchSystemNoticeSources(), watchNativeAlerts()];
    return () => {
      for (const stop of stops) stop();
      clearAlerts();
    };
  }, [userId]);
  useEffect(() => (alert ? startEmergencySiren(alert) : undefined), [alert]);

  return (
    alert && (
      <EmergencyAlertScreen
        key={alert.id}
        alert={alert}
        isSounding={isSounding}
        onClose={dismissActiveEmergencyAlert}
        onSilence={silenceAlert}
      />
    )
  );
}
