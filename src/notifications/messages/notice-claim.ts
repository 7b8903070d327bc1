import { pause } from '../../platform/browser/pause';

/** Within this time every tab and the push worker have heard of a message. */
const CLAIM_MS = 15_000;

/**
 * Lets only one of several tabs announce a message: the first that asks. A tab whose user has already noticed the
 * message asks at once, so that the other tabs stay silent.
 */
export function claimNotice(messageId: number): Promise<boolean> {
  if (!messageId || !navigator.locks) return Promise.resolve(true);
  return new Promise((resolve) => {
    const hold = (lock: Lock | null) => {
      resolve(lock !== null);
      return lock ? pause(CLAIM_MS) : undefined;
    };
    navigator.locks.request(`chat-notice-${messageId}`, { ifAvailable: true }, hold).catch(() => resolve(true));
  });
}
