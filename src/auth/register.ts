import { clearAllMessageCache, clearChatCache } from '../core/cache/chat-cache';
import { deleteMediaCopies } from '../core/cache/media-copies';
import { setOwnerQuestion } from '../core/connection/connection-owner';
import { onAccountReset, onSessionStart } from '../core/session';
import { askWhoIsSignedIn, followOtherPages, watchOwner } from './current-user-query';
import { followLockOfOtherPages } from './lock/lock-store';
import { forgetPersonalValues } from './personal-values';

/** Keeps each page up to date with the signed-in user of this browser and with the passcode. */
export function registerAuth(): void {
  setOwnerQuestion(askWhoIsSignedIn);
  followOtherPages();
  onSessionStart(watchOwner);
  onAccountReset(clearReadableData);
  onAccountReset(forgetPersonalValues);
  followLockOfOtherPages();
}

/** Deletes copies of what the service has. Unsent messages and the keys of secret chats stay for their owner. */
async function clearReadableData(leftUserId: string | null): Promise<void> {
  if (!leftUserId) return;
  await Promise.allSettled([clearChatCache(leftUserId), clearAllMessageCache(), deleteMediaCopies()]);
}
