/** The pages of the client share one document: going from one to another changes the address and nothing else. */

import { useSyncExternalStore } from 'react';

const listeners = new Set<() => void>();

/** Opens another page of the client, "/m/17" or "/login?next=…". */
export function goToPage(address: string, { replace = false } = {}): void {
  if (replace) history.replaceState(null, '', address);
  else history.pushState(null, '', address);
  for (const listener of listeners) listener();
}

/** The path of the page on screen. */
export const usePagePath = (): string => useSyncExternalStore(subscribe, () => location.pathname);

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  window.addEventListener('popstate', listener);
  return () => {
    listeners.delete(listener);
    window.removeEventListener('popstate', listener);
  };
}
