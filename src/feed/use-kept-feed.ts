import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { type FeedPlace, type FeedState, freshFeed, keepFeedState, nextLoad, restoreFeedState } from './feed-state';

/** What the feed shows: the same as a moment ago, when it was left then. */
export const useFeedState = () =>
  useState<FeedState>(() => {
    const kept = restoreFeedState();
    if (!kept) return freshFeed();
    const { filters, draft, load, needsReload } = kept;
    return { filters, draft, load: needsReload ? nextLoad() : load };
  });

/** Leads back to the post that was read, and remembers it when the feed is left. */
export function useKeptPlace(scroller: RefObject<HTMLElement | null>, state: FeedState, needsReload: boolean): void {
  const [kept] = useState(restoreFeedState);
  const latest = useRef({ state, needsReload });
  useLayoutEffect(() => {
    latest.current = { state, needsReload };
  });

  useLayoutEffect(() => {
    const element = scroller.current;
    if (element && kept?.place && !kept.needsReload) scrollToPlace(element, kept.place);
    return () => {
      const { state: left, needsReload: isUnfinished } = latest.current;
      keepFeedState({ ...left, needsReload: isUnfinished, place: element && placeOf(element) });
    };
  }, [scroller, kept]);
}

/** Posts out of sight have only a supposed height, so that a distance from the top would lead somewhere else. */
function scrollToPlace(scroller: HTMLElement, { postId, offset }: FeedPlace): void {
  const post = scroller.querySelector(`[data-feed-post="${CSS.escape(postId)}"]`);
  if (post) scroller.scrollTop += post.getBoundingClientRect().top - offset;
}

function placeOf(scroller: HTMLElement): FeedPlace | null {
  const { top } = scroller.getBoundingClientRect();
  for (const post of scroller.querySelectorAll<HTMLElement>('[data-feed-post]')) {
    const bounds = post.getBoundingClientRect();
    if (bounds.bottom > top) return { postId: post.dataset.feedPost ?? '', offset: bounds.top };
  }
  return null;
}
