import { clearAllMessageCache, clearChatCache } from '../core/cache/chat-cache';
import { clearMediaCache } from '../core/cache/media-cache';
import { setOwnerQuestion } from '../core/connection/connection-owner';
import { onAccountReset, onSessionStart } from '../core/session';
import { askWhoIsSignedIn, watchOwner } from './current-user-query';
import { followLockOfOtherPages } from './lock/lock-store';
import { getLastAccountId } from './take-in-user';

/** Keeps each page in step with who is signed in to this browser, and with its passcode. */
export function registerAuth(): void {
  setOwnerQuestion(askWhoIsSignedIn);
  onSessionStart(watchOwner);
  onAccountReset(clearReadableData);
  followLockOfOtherPages();
}

/**
 * Leaves nothing to read for the next person, also when the session was ended from another device. What was not sent
 * and the keys of secret chats wait for their owner.
 */
async function clearReadableData(): Promise<void> {
  const lastUserId = getLastAccountId();
  if (!lastUserId) return; // A new device stays without a database.
  await Promise.allSettled([clearChatCache(lastUserId), clearAllMessageCache(), clearMediaCache()]);
}
