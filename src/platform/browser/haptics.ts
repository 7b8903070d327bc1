import { isNativeApp } from '../app-kind';

const VIBRATION_PATTERNS = { success: [30], error: [40, 60, 40] };

/** A short vibration under the finger. Does nothing if the device cannot vibrate. */
export function hapticImpact(strength: 'light' | 'medium'): void {
  if (!isNativeApp()) return;
  void import('@capacitor/haptics')
    .then(({ Haptics, ImpactStyle }) =>
      Haptics.impact({ style: strength === 'light' ? ImpactStyle.Light : ImpactStyle.Medium }),
    )
    .catch(ignoreMissingMotor);
}

/** Vibrates to report success or failure without a sound. */
export function vibrateNotification(kind: 'success' | 'error'): void {
  if (!isNativeApp()) {
    // Until the user touches the page, browsers refuse to vibrate and write a warning to the console.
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
  // A failed vibration does not matter.
}
