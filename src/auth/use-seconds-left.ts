import { useSyncExternalStore } from 'react';

/** The seconds until a time, as whole numbers down to 0. The time is given as text or in milliseconds. */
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
