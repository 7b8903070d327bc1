/** Whether the user sees the chats. The passcode lock and the large screen of a call cover them. */

import { useLockStore } from '../auth/lock/lock-store';
import { isPageForeground } from '../core/connection/foreground';
import { useCallStore } from './call-store';

export function arePanesCovered(): boolean {
  const { session, isMinimized } = useCallStore.getState();
  return useLockStore.getState().locked || (session !== null && !isMinimized);
}

export const arePanesInSight = (): boolean => isPageForeground() && !arePanesCovered();

/** Calls the listener when something covers the chats or leaves them. The returned function stops this. */
export function onPanesCovered(listener: () => void): () => void {
  const stops = [useLockStore.subscribe(listener), useCallStore.subscribe(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}
