/** The story list of the last visit. It shows the rings at once, even without a network. */

import { onAccountReset } from '../../core/session';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { asRecord } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/local-storage';
import { readStories, type Story } from './stories-api';
import { markSeen, readSeenStories } from './story-state';

const KEPT_KEY = 'chat:stories';

onAccountReset(() => void storeLocalValue(KEPT_KEY, null));

export const keepStories = (stories: readonly Story[]): void =>
  void storeLocalValue(KEPT_KEY, JSON.stringify({ userId: getSignedInUserId(), stories }));

export function readKeptStories(): readonly Story[] | undefined {
  const { userId, stories } = asRecord(readLocalJson(KEPT_KEY));
  if (!userId || userId !== getSignedInUserId()) return undefined;
  const now = Date.now();
  // Stories without a known end are left out until the service sends them again.
  const lasting = readStories(stories).filter(({ expiresAt }) => Date.parse(expiresAt) > now);
  return markSeen(lasting, readSeenStories(now));
}
