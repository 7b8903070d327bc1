/** Whether the user sees the open chat. The lock, the large screen of a call and whole covers such as photos hide it. */

import { useLockStore } from '../auth/lock/lock-store';
import { isPageForeground } from '../core/connection/foreground';
import { isPageHidden, onPageHidden } from '../ui/layers/covers';
import { useCallStore } from './call-store';

/** Whether the lock or a call covers the whole app, with its dialogs and messages. */
export function isAppCovered(): boolean {
  const { session, isMinimized } = useCallStore.getState();
  return useLockStore.getState().locked || (session !== null && !isMinimized);
}

export const arePanesCovered = (): boolean => isAppCovered() || isPageHidden();

export const arePanesInSight = (): boolean => isPageForeground() && !arePanesCovered();

/** Calls the listener when something covers the chats or leaves them. The returned function stops this. */
export function onPanesCovered(listener: () => void): () => void {
  const stops = [useLockStore.subscribe(listener), useCallStore.subscribe(listener), onPageHidden(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}
