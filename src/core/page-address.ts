/** The pages of the client share one document: going from one to another changes the address and nothing else. */

import { useSyncExternalStore } from 'react';

const listeners = new Set<() => void>();

/**
 * How many addresses of the client lie below the one on screen: "back" from the lowest leaves the client. Not a number
 * while nobody follows the browser's buttons.
 */
let depth = Number.NaN;

/** Opens another page of the client, "/m/17" or "/login?next=…". */
export function goToPage(address: string, { replace = false } = {}): void {
  if (replace) history.replaceState(history.state, '', address);
  else addAddress(address);
  for (const listener of listeners) listener();
}

/** Makes sure that the next "back" comes to the client. */
export function keepBackInside(): void {
  if (depth === 0) addAddress();
}

/** How far the browser's own buttons have gone since the last call; less than zero is "back". */
export function readHistorySteps(): number {
  const from = depth;
  depth = history.state ?? 0;
  return depth - from;
}

/** From now on nobody follows the browser's buttons. */
export function ignoreHistorySteps(): void {
  depth = Number.NaN;
}

/** Returns to where the browser's buttons have led away from. */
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
