import { pauseUntilConnected } from '../composer/sending/waiting-line';
import { waitUnlessAborted } from './wait';

/** As long as all tries of a file take that fails for another reason. */
const SHORT_BREAK_MS = 20_000;

/**
 * Waits for a connection that has just broken; false when it stays away for longer. Whoever drives through a tunnel
 * shall not have to begin by hand again.
 */
export function isBackSoon(signal: AbortSignal): Promise<boolean> {
  const end = waitUnlessAborted(SHORT_BREAK_MS, signal).then(
    () => false,
    () => false,
  );
  return Promise.race([pauseUntilConnected(SHORT_BREAK_MS), end]);
}
