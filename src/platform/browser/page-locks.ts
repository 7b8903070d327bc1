/** Locks for work that only one open page may do at a time. When a page closes or crashes, its locks are released. */

/** Resolves with a function that releases the lock. Resolves with null if this or another page holds the lock. */
export function holdAlone(name: string): Promise<(() => void) | null> {
  // Insecure pages and old browsers have no locks. There, each page gets the lock.
  if (!navigator.locks) return Promise.resolve(() => {});
  return new Promise((resolve) => {
    const hold = (lock: Lock | null) => (lock ? new Promise<void>((release) => resolve(release)) : resolve(null));
    navigator.locks.request(name, { ifAvailable: true }, hold).catch(() => resolve(null));
  });
}

/** Does something that only one page may do at a time, after the pages that came first. */
export async function doInTurn<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (!navigator.locks) return work();
  return navigator.locks.request(name, work);
}

/** Resolves when no page holds the lock any more. */
export async function waitUntilFree(name: string): Promise<void> {
  await navigator.locks?.request(name, { mode: 'shared' }, () => undefined);
}

/** Whether a page holds the lock now. */
export async function isHeld(name: string): Promise<boolean> {
  if (!navigator.locks) return false;
  const { held = [] } = await navigator.locks.query();
  return held.some((lock) => lock.name === name);
}
