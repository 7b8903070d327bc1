import { isNativeApp } from '../app-kind';
import { createHeldSwitch } from './held-switch';
import { AWAKE, holdPage } from './page-hold';
import { loadShellPlugins } from '../phone/shell';

/**
 * Keeps the screen on and the page open while at least one holder wants this. `holder` is a name such as "call" or
 * "upload", so that the end of one does not affect the others. Never fails.
 */
export const keepScreenAwake = createHeldSwitch(async (on) => {
  isWanted = on;
  if (isNativeApp()) {
    const { ScreenControl } = await loadShellPlugins();
    await ScreenControl.keepAwake({ on });
    return;
  }
  void holdPage(on, AWAKE);
  if (on) {
    // Browsers release the lock when the page is hidden.
    document.addEventListener('visibilitychange', holdWakeLock);
    await holdWakeLock();
  } else {
    document.removeEventListener('visibilitychange', holdWakeLock);
    await wakeLock?.release();
  }
});

let isWanted = false;

/** Whether something goes on that should not be interrupted, such as a call, a recording or an upload. */
export const isScreenKeptAwake = (): boolean => isWanted;

let wakeLock: WakeLockSentinel | null = null;

async function holdWakeLock(): Promise<void> {
  if (document.visibilityState !== 'visible') return;
  try {
    const granted = await navigator.wakeLock.request('screen');
    if (isWanted) wakeLock = granted;
    else await granted.release();
  } catch {
    // Not supported, or refused to save battery. The next return to the page tries again.
  }
}
