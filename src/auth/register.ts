import { onSessionStart } from '../core/session';
import { watchOwner } from './current-user-query';
import { followLockOfOtherPages } from './lock/lock-store';

/** Keeps each page in step with who is signed in to this browser, and with its passcode. */
export function registerAuth(): void {
  onSessionStart(watchOwner);
  followLockOfOtherPages();
}
