import { clearAllMessageCache, clearChatCache } from '../core/cache/chat-cache';
import { clearMediaCache } from '../core/cache/media-cache';
import { setOwnerQuestion } from '../core/connection/connection-owner';
import { onAccountReset, onSessionStart } from '../core/session';
import { askWhoIsSignedIn, watchOwner } from './current-user-query';
import { followLockOfOtherPages } from './lock/lock-store';
import { getLastAccountId } from './last-account';

/** Keeps each page up to date with the signed-in user of this browser and with the passcode. */
export function registerAuth(): void {
  setOwnerQuestion(askWhoIsSignedIn);
  onSessionStart(watchOwner);
  onAccountReset(clearReadableData);
  followLockOfOtherPages();
}

/**
 * Deletes readable data before another user signs in, even if another device has ended the session. Unsent messages and
 * the keys of secret chats stay for their owner.
 */
async function clearReadableData(): Promise<void> {
  const lastUserId = getLastAccountId();
  if (!lastUserId) return; // Without this check, a new device would create an empty database.
  await Promise.allSettled([clearChatCache(lastUserId), clearAllMessageCache(), clearMediaCache()]);
}
