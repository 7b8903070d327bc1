import { create } from 'zustand';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { getLastAccountId } from '../last-account';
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
  /** Whether a passcode is set on this device. */
  enabled: boolean;
  /** Whether the lock screen covers the app. */
  locked: boolean;
  setEnabled: (enabled: boolean) => void;
  /** Does nothing without a passcode. */
  lock: () => void;
  unlock: () => void;
}

/** Follows other pages of the browser when they set or remove the passcode. */
export function followLockOfOtherPages(): void {
  window.addEventListener('storage', ({ key }) => {
    // If another user has just signed in there, this page must stay locked.
    const isOwnersDoing = getLastAccountId() === getSignedInUserId();
    if (key === ENABLED_KEY && isOwnersDoing) useLockStore.getState().setEnabled(isLockEnabledSync());
  });
}

/** Removes the lock for a new user, who cannot know the old passcode. */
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
    forgetAppActiveSync(); // A reload must not open the lock.
    set({ locked: true });
  },
  unlock: () => {
    markAppActiveSync();
    set({ locked: false });
  },
}));
