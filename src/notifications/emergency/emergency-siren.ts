import { isAndroidApp } from '../../platform/app-kind';
import { silenceNativeEmergencySiren, startNativeEmergencySiren } from '../../platform/phone/emergency';
import { bareAlertId } from '../push-content/push-data';
import { dismissActiveEmergencyAlert, reportAlert, silenceAlert, useAlertSlot } from './alert-slot';
import { startBrowserSiren } from './browser-siren';
import type { EmergencyAlert } from './emergency-alert';

/**
 * A long wait is cut into short ones: timers fire at once when the time is too far ahead, and late after the device
 * slept.
 */
const LOOK_EVERY_MS = 30_000;

let reportedId = '';

/**
 * Starts the siren for the alert on screen, and dismisses the alert when its time is over. Returns the function that
 * stops both.
 */
export function startEmergencySiren(alert: EmergencyAlert): () => void {
  silenceAlert();
  const stopWaiting = alert.expiresAt ? runAt(alert.expiresAt, dismissActiveEmergencyAlert) : undefined;
  reportShown(alert);

  const forget = () => {
    if (useAlertSlot.getState().stopSiren === stop) useAlertSlot.setState({ stopSiren: null });
  };
  const stop = isAndroidApp() && alert.id ? startOnPhone(alert, alert.id) : startBrowserSiren(forget);
  useAlertSlot.setState({ stopSiren: stop });
  return () => {
    stopWaiting?.();
    stop?.();
    forget();
  };
}

function runAt(time: number, task: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    const restMs = time - Date.now();
    timer = restMs > LOOK_EVERY_MS ? setTimeout(wait, LOOK_EVERY_MS) : setTimeout(task, Math.max(0, restMs));
  };
  wait();
  return () => clearTimeout(timer);
}

function reportShown({ id }: EmergencyAlert): void {
  const bareId = bareAlertId(id ?? '');
  if (!bareId || bareId === reportedId) return;
  reportedId = bareId;
  reportAlert(bareId, { action: 'shown', source: 'modal' });
}

/** Android's own siren also sounds in "do not disturb" mode. */
function startOnPhone(alert: EmergencyAlert, id: string): () => void {
  let isStopped = false;
  const started = startNativeEmergencySiren(alert, () => !isStopped).catch(ignoreMissingSiren);
  return () => {
    if (isStopped) return;
    isStopped = true;
    void started.then(() => silenceNativeEmergencySiren(id)).catch(ignoreMissingSiren);
  };
}

function ignoreMissingSiren() {
  // The alert is still on screen, only without a sound.
}
