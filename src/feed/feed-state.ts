import { getSignedInUserId } from '../core/stores/signed-in-user';
import { DEFAULT_FEED_FILTERS, type FeedFilters } from './feed-filters';

const KEPT_MS = 300_000;

/** The first visible post, and its distance from the top of the window. */
export interface FeedPlace {
  postId: string;
  offset: number;
}

/** The layout of the posts when the user left the feed. */
export interface FeedLayout {
  place: FeedPlace | null;
  /** The height of each post. */
  heights: ReadonlyMap<string, number>;
  /** The posts whose whole text was open. */
  unfolded: ReadonlySet<string>;
}

export interface FeedState {
  /** The filters of the shown posts. */
  filters: FeedFilters;
  /** The filters that the user is editing. */
  draft: FeedFilters;
  /** Each loading from the top has its own number. The posts are cached under it. */
  load: number;
}

export interface TypedInterests {
  text: string;
  /** The stored topics that the field has contained. The user has kept or deleted them. */
  seen: readonly string[];
}

interface KeptFeed extends FeedState, FeedLayout {
  /** The interests that the user is editing. */
  interests: TypedInterests | null;
  userId: string | null;
  /** Whether the feed was still loading or had failed when the user left it. */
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

/** Remembers the feed for a while, so that the user returns from a channel to the same post. */
export function keepFeedState(state: Omit<KeptFeed, 'savedAt'>, now = Date.now()): void {
  kept = { ...state, savedAt: now };
}

/** The remembered feed, if it is at most five minutes old. */
export function restoreFeedState(now = Date.now()): KeptFeed | null {
  // After a switch of accounts, the old account's feed may be saved when the new account is already active.
  const isUsable = kept && kept.userId === getSignedInUserId() && now - kept.savedAt <= KEPT_MS;
  if (!isUsable) kept = null;
  return kept;
}
