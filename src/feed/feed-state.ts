import { getSignedInUserId } from '../core/stores/signed-in-user';
import { DEFAULT_FEED_FILTERS, type FeedFilters } from './feed-filters';

const KEPT_MS = 300_000;

/** The post at the top of the visible part, and where it stood there. */
export interface FeedPlace {
  postId: string;
  offset: number;
}

/** How the posts stood when the feed was left. */
export interface FeedLayout {
  place: FeedPlace | null;
  /** By post. */
  heights: ReadonlyMap<string, number>;
  /** The posts that were being read in full. */
  unfolded: ReadonlySet<string>;
}

export interface FeedState {
  /** What the posts were chosen by. */
  filters: FeedFilters;
  /** What the user is about to choose. */
  draft: FeedFilters;
  /** Each loading from the top has a number of its own, under which its posts are kept. */
  load: number;
}

interface KeptFeed extends FeedState, FeedLayout {
  userId: string | null;
  /** It was left while it was loading, or had failed. */
  needsReload: boolean;
  savedAt: number;
}

let kept: KeptFeed | null = null;
let loads = 0;

export const nextLoad = (): number => (loads += 1);

export const freshFeed = (): FeedState => ({
  filters: DEFAULT_FEED_FILTERS,
  draft: DEFAULT_FEED_FILTERS,
  load: nextLoad(),
});

/** Remembers the feed for a while, so that a look into a channel leads back to the same post. */
export function keepFeedState(state: Omit<KeptFeed, 'savedAt'>, now = Date.now()): void {
  kept = { ...state, savedAt: now };
}

/** What was kept at most five minutes ago. */
export function restoreFeedState(now = Date.now()): KeptFeed | null {
  // Who leaves an account leaves its feed after the new one has begun.
  const isUsable = kept && kept.userId === getSignedInUserId() && now - kept.savedAt <= KEPT_MS;
  if (!isUsable) kept = null;
  return kept;
}
