import { useLockStore } from './lock-store';
import { clearFailedPasscode } from './passcode-lock';

/** Opens the app to somebody who has proved to be its user. */
export function openLock(): void {
  clearFailedPasscode();
  useLockStore.getState().unlock();
}
