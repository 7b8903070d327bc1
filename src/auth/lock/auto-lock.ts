import { setupAppLifecycle } from '../app-lifecycle';
import { useLockStore } from './lock-store';
import { getLockConfig, getLockDelaySync, markAppActiveSync } from './passcode-lock';

/** What shows that somebody is using the app. */
const ACTIVITY_EVENTS = ['pointerdown', 'keydown', 'touchstart', 'wheel'] as const;

const MARK_WHILE_USED_MS = 5_000;
const LOOK_EVERY_MS = 15_000;

/**
 * Locks the app when nobody has used it for the chosen time, or has left it for so long; runs while a passcode is set.
 * Without a delay it locks whenever it is left. Times are compared by the clock, since a sleeping device runs no timers.
 */
export function startAutoLock(): () => void {
  let isRunning = true;
  let isAway = document.visibilityState !== 'visible';
  let lastUse = Date.now();
  let lastMark = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isLocked = () => useLockStore.getState().locked;
  const mark = () => {
    lastMark = Date.now();
    markAppActiveSync();
  };
  /** Locks when it is time, and else comes back before that. */
  const look = () => {
    clearTimeout(timer);
    if (isLocked()) return;
    const delay = getLockDelaySync();
    // After the clock was set back, it would be in use until then.
    lastUse = Math.min(lastUse, Date.now());
    const timeLeft = isAway || delay > 0 ? lastUse + delay - Date.now() : Infinity;
    if (timeLeft <= 0) {
      useLockStore.getState().lock();
      return;
    }
    if (!isAway) mark();
    timer = setTimeout(look, Math.min(timeLeft, LOOK_EVERY_MS));
  };
  const noteUse = () => {
    isAway = false;
    lastUse = Date.now();
    look();
  };

  const handleActivity = () => {
    if (isLocked()) return;
    if (Date.now() - lastMark >= MARK_WHILE_USED_MS) look();
    if (!isLocked()) lastUse = Date.now();
  };
  const handlePause = () => {
    if (isLocked()) return; // The system's own prompt for a finger or face sends the app to the back, too.
    mark();
    isAway = true;
    lastUse = Date.now();
    look();
  };
  const handleResume = () => {
    look();
    if (!isLocked()) noteUse();
  };

  for (const event of ACTIVITY_EVENTS) window.addEventListener(event, handleActivity, { passive: true });
  const stopLifecycle = setupAppLifecycle({ onPause: handlePause, onResume: handleResume });
  const stopWatching = useLockStore.subscribe(({ locked }, previous) => {
    if (!locked && previous.locked) noteUse();
  });
  look();
  // The record may know another delay than its quick copy.
  void getLockConfig().then(() => isRunning && look());

  return () => {
    isRunning = false;
    for (const event of ACTIVITY_EVENTS) window.removeEventListener(event, handleActivity);
    stopLifecycle();
    stopWatching();
    clearTimeout(timer);
  };
}
