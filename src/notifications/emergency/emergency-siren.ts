import { isAndroidApp } from '../../platform/app-kind';
import { silenceNativeEmergencySiren, startNativeEmergencySiren } from '../../platform/emergency';
import { bareAlertId } from '../push-data';
import { dismissActiveEmergencyAlert, reportAlert, silenceAlert, useAlertSlot } from './alert-slot';
import { startBrowserSiren } from './browser-siren';
import type { EmergencyAlert } from './emergency-alert';

/** Timers fire at once when they are set too far ahead, and late after a sleep. */
const LOOK_EVERY_MS = 30_000;

let reportedId = '';

/** Sounds for the alert that has just come on screen, and closes it when its time is over; returns what ends both. */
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

/** Android's siren also sounds through "do not disturb". */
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
  // The alert is on screen all the same.
}
