/** Locks for work that only one open page may do at a time. When a page closes or crashes, its locks are released. */

/** Resolves when the user returns to this page. Undefined while they are here. */
let whenBack: Promise<void> | undefined;
/** The functions that give the locks of this page back for this time. */
const lends = new Set<() => void>();

/**
 * Safari keeps a page that the user has left, for "back", and version 17 keeps its locks, too: the pages after it could never
 * go on with its work. So there, a left page has no locks. When the user returns, it gets in line for them again. Other
 * browsers give up a kept page as soon as another one wants its lock.
 */
export function lendLocksWhileAway(): void {
  if (!navigator.vendor.startsWith('Apple')) return;
  window.addEventListener('pagehide', ({ persisted }) => {
    if (!persisted) return;
    whenBack = new Promise((resolve) => window.addEventListener('pageshow', () => resolve(), { once: true }));
    void whenBack.then(() => (whenBack = undefined));
    for (const lend of lends) lend();
  });
}

/** Resolves with a function that releases the lock. Resolves with null if this or another page holds the lock. */
export async function holdAlone(name: string): Promise<(() => void) | null> {
  // Insecure pages and old browsers have no locks. There, each page gets the lock.
  if (!navigator.locks) return () => {};
  if (whenBack) await whenBack;
  return new Promise((resolve) => {
    const hold = (lock: Lock | null) =>
      lock ? keep(name, new Promise<void>((release) => resolve(release))) : resolve(null);
    navigator.locks.request(name, { ifAvailable: true }, hold).catch(() => resolve(null));
  });
}

/** Does something that only one page may do at a time, after the pages that came first. */
export async function doInTurn<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (!navigator.locks) return work();
  if (whenBack) await whenBack;
  return new Promise((resolve, reject) => {
    const begin = () => {
      const running = work();
      resolve(running);
      return keep(name, running);
    };
    navigator.locks.request(name, begin).catch(reject);
  });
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

/** Keeps a lock that this page has just got until the work ends. */
function keep(name: string, work: Promise<unknown>): Promise<void> {
  return new Promise((release) => {
    const end = () => {
      lends.delete(lend);
      release();
    };
    const lend = () => {
      end();
      void whenBack?.then(() => navigator.locks.request(name, () => keep(name, work)));
    };
    lends.add(lend);
    work.then(end, end);
  });
}
