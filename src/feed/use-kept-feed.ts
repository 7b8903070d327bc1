import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import {
  type FeedLayout,
  type FeedPlace,
  type FeedState,
  type TypedInterests,
  freshFeed,
  keepFeedState,
  nextLoad,
  restoreFeedState,
} from './feed-state';

/** The state of the feed. It continues from the last visit if that was a moment ago. */
export const useFeedState = () =>
  useState<FeedState>(() => {
    const kept = restoreFeedState();
    if (!kept) return freshFeed();
    const { filters, draft, load, needsReload } = kept;
    return { filters, draft, load: needsReload ? nextLoad() : load };
  });

const NO_LAYOUT: FeedLayout = { place: null, heights: new Map(), unfolded: new Set() };

/**
 * Scrolls back to the last read post, and remembers the layout when the user leaves the feed. Returns the remembered
 * layout.
 */
export function useKeptLayout(
  scroller: RefObject<HTMLElement | null>,
  state: FeedState & { interests: TypedInterests | null },
  needsReload: boolean,
): FeedLayout {
  const [layout] = useState(() => {
    const kept = restoreFeedState();
    return kept && !kept.needsReload ? kept : NO_LAYOUT;
  });
  const [userId] = useState(getSignedInUserId);
  const latest = useRef({ state, needsReload });
  useLayoutEffect(() => {
    latest.current = { state, needsReload };
  });

  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return;
    if (layout.place) scrollToPlace(element, layout.place);
    return () => {
      const { state: left, needsReload: isUnfinished } = latest.current;
      keepFeedState({ userId, ...left, needsReload: isUnfinished, ...layoutOf(element) });
    };
  }, [scroller, layout, userId]);
  return layout;
}

/** The posts above may have changed their height, so the scroll position is calculated from the post itself. */
function scrollToPlace(scroller: HTMLElement, { postId, offset }: FeedPlace): void {
  const post = scroller.querySelector(`[data-feed-post="${CSS.escape(postId)}"]`);
  if (post) scroller.scrollTop += post.getBoundingClientRect().top - offset;
}

function layoutOf(scroller: HTMLElement): FeedLayout {
  const { top } = scroller.getBoundingClientRect();
  const heights = new Map<string, number>();
  const unfolded = new Set<string>();
  let place: FeedPlace | null = null;
  for (const post of scroller.querySelectorAll<HTMLElement>('[data-feed-post]')) {
    const postId = post.dataset.feedPost ?? '';
    const bounds = post.getBoundingClientRect();
    heights.set(postId, bounds.height);
    if (post.querySelector(':scope > [data-expanded="true"]')) unfolded.add(postId);
    if (bounds.bottom > top) place ??= { postId, offset: bounds.top };
  }
  return { place, heights, unfolded };
}
