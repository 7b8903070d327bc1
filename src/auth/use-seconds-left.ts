import { useSyncExternalStore } from 'react';

/** The seconds until a time of this device, as whole numbers down to 0. */
export const useSecondsLeft = (end: number): number =>
  useSyncExternalStore(everySecond, () => Math.max(0, Math.ceil((end - Date.now()) / 1000)) || 0);

function everySecond(redraw: () => void): () => void {
  const timer = setInterval(redraw, 1000);
  return () => clearInterval(timer);
}
