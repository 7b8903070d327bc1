import { onReturn } from '../../core/on-return';
import { isNativeApp } from '../../platform/app-kind';
import { consumeNativePendingEmergencyAlert } from '../../platform/phone/pending-items';
import { useAlertSlot } from './alert-slot';
import { parseEmergencyAlert } from './emergency-alert';
import { takeOver } from './raise-alert';

/** When a tap on a notification opens the app, the phone may need a moment to store the alert. */
const LOOK_AGAIN_AFTER_MS = [250, 900, 1800];

/** Shows the alerts that the phone received while no page was open. Returns the function that stops this. */
export function watchNativeAlerts(): () => void {
  if (!isNativeApp()) return () => {};
  let isOver = false;
  let isBusy = false;
  let timers: ReturnType<typeof setTimeout>[] = [];

  const look = async () => {
    if (isBusy || isOver) return;
    isBusy = true;
    const alert = parseEmergencyAlert(await consumeNativePendingEmergencyAlert().catch(() => null));
    isBusy = false;
    const shown = useAlertSlot.getState().alert;
    if (!alert || isOver || (shown && shown.id === alert.id)) return;
    void takeOver(alert);
  };
  const clear = () => timers.forEach((timer) => clearTimeout(timer));
  const trigger = () => {
    clear();
    timers = LOOK_AGAIN_AFTER_MS.map((pauseMs) => setTimeout(() => void look(), pauseMs));
    void look();
  };

  const stop = onReturn(trigger);
  trigger();
  return () => {
    isOver = true;
    clear();
    stop();
  };
}
