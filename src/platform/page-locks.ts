/** What only one of several open pages may do at a time. A page that closes or crashes lets go by itself. */

/** Resolves with the function that lets go, or with null while another page, or this one, holds the same. */
export function holdAlone(name: string): Promise<(() => void) | null> {
  // Insecure pages and old browsers have no locks: there each page is alone.
  if (typeof navigator === 'undefined' || !navigator.locks) return Promise.resolve(() => {});
  return new Promise((resolve) => {
    const hold = (lock: Lock | null) => (lock ? new Promise<void>((release) => resolve(release)) : resolve(null));
    navigator.locks.request(name, { ifAvailable: true }, hold).catch(() => resolve(null));
  });
}

/** Resolves once no page holds this any more. */
export async function waitUntilFree(name: string): Promise<void> {
  await navigator.locks?.request(name, { mode: 'shared' }, () => undefined);
}

/** Whether a page holds this at the moment. */
export async function isHeld(name: string): Promise<boolean> {
  if (typeof navigator === 'undefined' || !navigator.locks) return false;
  const { held = [] } = await navigator.locks.query();
  return held.some((lock) => lock.name === name);
}
