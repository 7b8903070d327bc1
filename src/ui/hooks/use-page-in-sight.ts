import { useSyncExternalStore } from 'react';

/** Whether the page is visible, not in a background tab. */
export const usePageInSight = (): boolean => useSyncExternalStore(watch, () => document.visibilityState === 'visible');

function watch(onChange: () => void): () => void {
  document.addEventListener('visibilitychange', onChange);
  return () => document.removeEventListener('visibilitychange', onChange);
}
