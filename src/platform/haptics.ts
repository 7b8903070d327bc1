import { isNativeApp } from './app-kind';

const VIBRATION_PATTERNS = { success: [30], error: [40, 60, 40] };

/** A short tap under the finger; nothing where the device has none. */
export function hapticImpact(strength: 'light' | 'medium'): void {
  if (!isNativeApp()) return;
  void import('@capacitor/haptics')
    .then(({ Haptics, ImpactStyle }) =>
      Haptics.impact({ style: strength === 'light' ? ImpactStyle.Light : ImpactStyle.Medium }),
    )
    .catch(ignoreMissingMotor);
}

/** Lets the phone tell without a sound that something went well or wrong. */
export function vibrateNotification(kind: 'success' | 'error'): void {
  if (!isNativeApp()) {
    // Browsers refuse, with a warning in the console, until the page was touched.
    if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(VIBRATION_PATTERNS[kind]);
    return;
  }
  void import('@capacitor/haptics')
    .then(({ Haptics, NotificationType }) =>
      Haptics.notification({ type: kind === 'success' ? NotificationType.Success : NotificationType.Error }),
    )
    .catch(ignoreMissingMotor);
}

function ignoreMissingMotor() {
  // Nobody waits for a vibration.
}
