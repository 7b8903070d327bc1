/** All pages of the client share one document. Going to another page only changes the address. */

import { useSyncExternalStore } from 'react';

const listeners = new Set<() => void>();

/**
 * How many history entries of the client come before the current one. At 0, "back" leaves the client. NaN while nothing
 * follows the browser's buttons.
 */
let depth = Number.NaN;

/** Opens another page of the client, such as "/m/17" or "/login?next=…". */
export function goToPage(address: string, { replace = false } = {}): void {
  if (replace) history.replaceState(history.state, '', address);
  else addAddress(address);
  for (const listener of listeners) listener();
}

/** Makes sure that the next "back" stays in the client. */
export function keepBackInside(): void {
  if (depth === 0) addAddress();
}

/** The steps that the user took with the browser's buttons since the last call. Negative for "back". */
export function readHistorySteps(): number {
  const from = depth;
  depth = history.state ?? 0;
  return depth - from;
}

/** Stops following the browser's buttons. */
export function ignoreHistorySteps(): void {
  depth = Number.NaN;
}

/** Undoes steps that the user took with the browser's buttons. */
export function undoHistorySteps(steps: number): void {
  depth -= steps;
  history.go(-steps);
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

function addAddress(address?: string): void {
  const below = (history.state ?? 0) + 1;
  history.pushState(below, '', address);
  if (!Number.isNaN(depth)) depth = below;
}
