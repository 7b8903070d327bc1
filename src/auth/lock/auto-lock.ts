import { isRecent } from '../../core/is-recent';
import { keepTrying } from '../../core/on-return';
import { setupAppLifecycle } from '../app-lifecycle';
import { useLockStore } from './lock-store';
import { getLockConfig, getLockDelaySync, markAppActiveSync } from './passcode-lock';

/** Events that show that the user is active. Whoever speaks to the computer causes only the last two. */
const ACTIVITY_EVENTS = ['pointerdown', 'keydown', 'touchstart', 'wheel', 'click', 'input'] as const;
/** Many controls keep their events from the window. */
const LISTENING = { capture: true, passive: true };

/** What people do for minutes without a press, and must be able to end at any moment. */
const LONG_USES = ['call', 'recording'];

const MARK_WHILE_USED_MS = 5_000;
const LOOK_EVERY_MS = 15_000;

/**
 * Locks the app when it was unused or in the background for the chosen time. Without a delay, the app locks as soon as
 * the user leaves it. Runs while a passcode is set. Uses the clock, because timers stop while the device sleeps.
 */
export function startAutoLock(): () => void {
  let isRunning = true;
  let isAway = document.visibilityState !== 'visible';
  let lastUse = Date.now();
  let lastMark = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let uses: ReadonlySet<string> | undefined;

  const isLocked = () => useLockStore.getState().locked;
  const mark = () => {
    lastMark = Date.now();
    markAppActiveSync();
  };
  /** Locks the app if the time is over. Otherwise checks again before that. */
  const look = () => {
    clearTimeout(timer);
    if (isLocked()) return;
    const delay = getLockDelaySync();
    if (!isAway && LONG_USES.some((use) => uses?.has(use))) lastUse = Date.now();
    // If the clock was set back, the last use would be in the future and delay the lock.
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
    if (!isRecent(lastMark, MARK_WHILE_USED_MS)) look();
    if (!isLocked()) lastUse = Date.now();
  };
  const handlePause = () => {
    if (isLocked()) return; // The system's dialog for finger or face also sends the app to the background.
    mark();
    isAway = true;
    lastUse = Date.now();
    look();
  };
  const handleResume = () => {
    look();
    if (!isLocked()) noteUse();
  };

  for (const event of ACTIVITY_EVENTS) window.addEventListener(event, handleActivity, LISTENING);
  const stopLifecycle = setupAppLifecycle({ onPause: handlePause, onResume: handleResume });
  const stopWatching = useLockStore.subscribe(({ locked }, previous) => {
    if (!locked && previous.locked) noteUse();
  });
  look();
  void keepTrying(() => import('../../platform/browser/keep-awake')).then(({ keepScreenAwake }) => {
    uses = keepScreenAwake.holders;
  });
  // The stored record may have another delay than its copy in local storage.
  void getLockConfig().then(() => isRunning && look());

  return () => {
    isRunning = false;
    for (const event of ACTIVITY_EVENTS) window.removeEventListener(event, handleActivity, LISTENING);
    stopLifecycle();
    stopWatching();
    clearTimeout(timer);
  };
}
