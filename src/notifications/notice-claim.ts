/** How long all tabs and the push worker together take to hear of a message. */
const CLAIM_MS = 15_000;

/**
 * Of several tabs that want to tell of a message one may: the first that asks. A tab in which the user has seen or heard
 * of it asks at once, so that the others stay quiet.
 */
export function claimNotice(messageId: number): Promise<boolean> {
  if (!messageId || !navigator.locks) return Promise.resolve(true);
  return new Promise((resolve) => {
    const hold = (lock: Lock | null) => {
      resolve(lock !== null);
      return lock ? new Promise((end) => setTimeout(end, CLAIM_MS)) : undefined;
    };
    navigator.locks.request(`chat-notice-${messageId}`, { ifAvailable: true }, hold).catch(() => resolve(true));
  });
}
