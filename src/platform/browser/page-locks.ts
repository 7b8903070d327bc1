/** Locks for work that only one open page may do at a time. When a page closes or crashes, its locks are released. */

/** Resolves when the user returns to this page. Undefined while they are here. */
let whenBack: Promise<void> | undefined;
/** Aborted when the user leaves this page. Then a new one takes its place. */
let leaving = new AbortController();

/**
 * Safari keeps a page that the user has left, for "back", and version 17 keeps its locks, too: the pages after it could never
 * go on with its work. So there, a left page neither has locks nor waits for any. When the user returns, it gets in line again.
 * Other browsers give up a kept page as soon as another one wants its lock.
 */
export function lendLocksWhileAway(): void {
  if (!navigator.vendor.startsWith('Apple')) return;
  window.addEventListener('pagehide', ({ persisted }) => {
    if (!persisted) return;
    whenBack = new Promise((resolve) => window.addEventListener('pageshow', () => resolve(), { once: true }));
    void whenBack.then(() => (whenBack = undefined));
    leaving.abort();
    leaving = new AbortController();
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
  return new Promise((resolve, reject) => {
    const begin = () => {
      const running = work();
      resolve(running);
      return keep(name, running);
    };
    getInLine(name, 'exclusive', begin).catch(reject);
  });
}

/** Resolves when no page holds the lock any more. */
export async function waitUntilFree(name: string): Promise<void> {
  if (navigator.locks) await getInLine(name, 'shared', () => undefined);
}

/** Whether a page holds the lock now. */
export async function isHeld(name: string): Promise<boolean> {
  if (!navigator.locks) return false;
  const { held = [] } = await navigator.locks.query();
  return held.some((lock) => lock.name === name);
}

/** Waits for a lock behind the pages that came first. */
async function getInLine(name: string, mode: LockMode, use: () => Promise<void> | undefined): Promise<void> {
  if (whenBack) await whenBack;
  const { signal } = leaving;
  try {
    await navigator.locks.request(name, { mode, signal }, use);
  } catch (error) {
    if (!signal.aborted) throw error;
    await getInLine(name, mode, use);
  }
}

/** Keeps a lock that this page has just got until the work ends. */
function keep(name: string, work: Promise<unknown>): Promise<void> {
  const { signal } = leaving;
  return new Promise((release) => {
    const lend = () => {
      release();
      void getInLine(name, 'exclusive', () => keep(name, work));
    };
    const end = () => {
      signal.removeEventListener('abort', lend);
      release();
    };
    signal.addEventListener('abort', lend, { once: true });
    work.then(end, end);
  });
}
