/** The story list of the last visit. It shows the rings at once, even without a network. */

import { keepAnswerAs } from '../../core/api/kept-answer';
import { readStories, type Story } from './stories-api';
import { markSeen, readSeenStories } from './story-state';

const kept = keepAnswerAs('chat:stories');

export const keepStories = (stories: readonly Story[]): void => kept.keep(stories);

export function readKeptStories(): readonly Story[] | undefined {
  const stories = kept.read();
  if (!stories) return undefined;
  const now = Date.now();
  // Stories without a known end are left out until the service sends them again.
  const lasting = readStories(stories).filter(({ expiresAt }) => Date.parse(expiresAt) > now);
  return markSeen(lasting, readSeenStories(now));
}
