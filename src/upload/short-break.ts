import { pauseUntilConnected } from '../composer/sending/waiting-line';
import { pause } from '../platform/browser/pause';

/** As long as all attempts of an upload that fails for another reason. */
const SHORT_BREAK_MS = 20_000;

/**
 * Waits for a connection that was just lost. Returns false when it does not return in time. After a tunnel, for
 * example, the user does not have to restart the upload.
 */
export function isBackSoon(signal: AbortSignal): Promise<boolean> {
  const end = pause(SHORT_BREAK_MS, signal).then(() => false);
  return Promise.race([pauseUntilConnected(SHORT_BREAK_MS), end]);
}
