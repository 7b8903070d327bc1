import { create } from 'zustand';
import {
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
    if (key === ENABLED_KEY) useLockStore.getState().setEnabled(isLockEnabledSync());
  });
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
