import { useSyncExternalStore } from 'react';

/** Whole seconds until a time, given as date text or milliseconds; counts down to 0. */
export function useSecondsLeft(end: string | number): number {
  return useSyncExternalStore(everySecond, () => {
    const ms = new Date(end).getTime() - Date.now();
    return Math.max(0, Math.ceil(ms / 1000)) || 0;
  });
}

function everySecond(redraw: () => void): () => void {
  const timer = setInterval(redraw, 1000);
  return () => clearInterval(timer);
}
