import { keepTrying } from '../core/on-return';
import { onSessionStart, onSignOut } from '../core/session';
import { runWhenIdle } from '../platform/idle';

const loadSession = () => import('./notes-session');

/** Notes are sent, and remind, as long as somebody is signed in, whether or not their screen is open. */
export function registerNotes(): void {
  onSessionStart(() => {
    let stop: (() => void) | undefined;
    let isOver = false;
    runWhenIdle(async () => {
      const { startNotes } = await keepTrying(loadSession);
      if (!isOver) stop = startNotes();
    });
    return () => {
      isOver = true;
      stop?.();
    };
  });
  onSignOut(async () => (await loadSession()).leaveNotes());
}
