import { create } from 'zustand';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { getLastAccountId } from '../take-in-user';
import {
  clearFailedPasscode,
  disablePasscode,
  ENABLED_KEY,
  forgetAppActiveSync,
  isLockEnabledSync,
  markAppActiveSync,
  shouldLockOnColdStartSync,
} from './passcode-lock';

interface LockState {
  /** A passcode is set on this device. */
  enabled: boolean;
  /** The lock screen covers the app. */
  locked: boolean;
  setEnabled: (enabled: boolean) => void;
  /** Does nothing while no passcode is set. */
  lock: () => void;
  unlock: () => void;
}

/** A passcode that is set, or taken off, on another page of the browser counts here as well. */
export function followLockOfOtherPages(): void {
  window.addEventListener('storage', ({ key }) => {
    // Somebody else may just have signed in there: what this page shows is not theirs to see.
    const isOwnersDoing = getLastAccountId() === getSignedInUserId();
    if (key === ENABLED_KEY && isOwnersDoing) useLockStore.getState().setEnabled(isLockEnabledSync());
  });
}

/** For those who come after the last of its owners: they could not know the passcode. */
export async function dropLock(): Promise<void> {
  useLockStore.getState().setEnabled(false);
  clearFailedPasscode();
  await disablePasscode();
}

export const useLockStore = create<LockState>()((set, get) => ({
  enabled: isLockEnabledSync(),
  locked: shouldLockOnColdStartSync(),
  setEnabled: (enabled) => set(enabled ? { enabled } : { enabled, locked: false }),
  lock: () => {
    if (!get().enabled) return;
    forgetAppActiveSync(); // A reload must not open it.
    set({ locked: true });
  },
  unlock: () => {
    markAppActiveSync();
    set({ locked: false });
  },
}));
