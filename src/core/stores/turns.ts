/**
 * Resolves when the earlier requests have ended. The service may finish the last one first, and would then end up with an
 * older change than the user. When the page closes, the next request starts at once, or it would be lost.
 */
export function waitForTurn(earlier: readonly Promise<unknown>[]): Promise<void> {
  return new Promise((resolve) => {
    const begin = () => {
      window.removeEventListener('pagehide', begin);
      resolve();
    };
    window.addEventListener('pagehide', begin);
    void Promise.allSettled(earlier).then(begin);
  });
}
