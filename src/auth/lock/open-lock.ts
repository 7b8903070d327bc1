import { useLockStore } from './lock-store';
import { clearFailedPasscode } from './passcode-lock';

/** Opens the lock after the user has proved their identity. */
export function openLock(): void {
  clearFailedPasscode();
  useLockStore.getState().unlock();
}
