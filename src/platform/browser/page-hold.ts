import { isNativeApp } from '../app-kind';
import { createHeldSwitch } from './held-switch';
import { pause } from './pause';

/**
 * Protects work that a later page could not continue. While the page has a holder, the browser asks before closing it,
 * and a new release of the app waits.
 */
export const holdPage = createHeldSwitch(async (on) => {
  if (isNativeApp()) return;
  if (on) window.addEventListener('beforeunload', ask);
  // If the listener stayed, browsers could not restore the page quickly after "back".
  else window.removeEventListener('beforeunload', ask);
});

/** The holder of calls and uploads. They end with the page, but leave nothing behind that would be lost. */
export const AWAKE = 'awake';

/** Whether something exists only in this page: a story that is being published, a recording, chosen files. */
export const hasUnstoredWork = (): boolean => [...holdPage.holders].some((holder) => holder !== AWAKE);

let isLetGo = false;

/** Whether the browser asks before it closes the page. Then the user may stay. */
export const isPageHeld = (): boolean => !isLetGo && !isNativeApp() && holdPage.holders.size > 0;

const ask = (event: BeforeUnloadEvent) => {
  if (isLetGo) return;
  event.preventDefault();
  event.returnValue = true; // Chrome before 119 asks only then.
};

const storing = new Set<Promise<unknown>>();

/** Marks work that stores what exists only in this page. When the page ends by itself, it waits for such work. */
export function whileStoring<T>(work: Promise<T>): Promise<T> {
  storing.add(work);
  const end = () => void storing.delete(work);
  work.then(end, end);
  return work;
}

/** Lets the page close without a question from now on. Resolves when everything is stored, or after the time limit. */
export async function letPageGo(limitMs: number): Promise<void> {
  isLetGo = true;
  const limit = pause(limitMs);
  const storeAll = async () => {
    // What was stored may lead to more: a message passes from one queue to the next.
    while (storing.size > 0) await Promise.allSettled(storing);
  };
  await Promise.race([storeAll(), limit]);
}
