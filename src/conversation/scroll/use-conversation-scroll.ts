/*
 * Decides after each render whether the list follows the newest message or stays where the reader
 * is, and loads pages around the visible part. Layout effects compare the new messages with those
 * of the former run and move the scroller before the browser paints. Opening comments and picking
 * days have their own hooks, which run before that comparison. Scrolling and changed pages lead to
 * loadWhatIsNear, which works on the comments if a post is open and otherwise on the history.
 */
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useStore } from 'zustand';
import type { Message } from '../../core/records/message';
import type { ConversationView } from '../view/conversation-view';
import { hasOlderPages, type PagesState } from '../history/loaded-pages';
import { newMessages } from '../view/message-groups';
import { distanceFromStart, nearbyMessageIds, type ReadingPlace } from '../view/scroll-anchor';
import { usePageKeys } from './use-page-keys';

type ElementRef = RefObject<HTMLDivElement | null>;

/** Keeps the reader's place while messages come and go, and loads messages before the reader reaches them. */
export function useConversationScroll(
  view: ConversationView,
  messages: readonly Message[],
  list: ElementRef,
  content: ElementRef,
): void {
  const { scroller, comments, history, dates } = view;
  const postId = useStore(comments.state, (thread) => thread.postId);
  const range = useStore(dates.state, (filter) => filter.range);
  const isKnown = useStore(history.state, (state) => state.isKnown);

  // Stands before the other layout effects, which run in order, so the scroller has its elements
  // when they move it.
  useLayoutEffect(() => {
    if (!list.current || !content.current) return undefined;
    return scroller.attach(list.current, content.current);
  }, [scroller, list, content]);

  useThreadPlace(view);
  usePickedDaysPlace(view, messages);
  usePageKeys(scroller);

  const seen = useRef({ postId, range, isKnown, messages });
  useLayoutEffect(() => {
    const before = seen.current;
    seen.current = { postId, range, isKnown, messages };
    // Another post or range brings a different list, so its messages cannot be compared as news.
    // For a post, useThreadPlace has already moved the scroller, so only a new range needs
    // keepPlace.
    if (before.postId !== postId || before.range !== range) {
      scroller.state.setState({ newCount: 0 });
      if (before.range !== range) scroller.keepPlace();
      return;
    }
    const news = newMessages(before.messages, messages);
    const { isAtBottom, newCount } = scroller.state.getState();
    // Pending tells a message just sent here from one the user wrote on another device. Only the
    // former takes a reader who has scrolled up to the end.
    const isOwn = news.some(({ from, pending }) => from === 'me' && pending);
    // The first page is no news. This device may only have missed its newest messages.
    const isThreadLoading = comments.state.getState().isLoading;
    const isFirstPage = isThreadLoading || before.isKnown !== isKnown;
    if (news.length > 0 && (isOwn || isAtBottom)) {
      const last = before.messages.at(-1);
      if (last && !isOwn && !isFirstPage) scroller.pushUp(last.id);
      scroller.goTo(0);
      return;
    }
    scroller.keepPlace();
    // Adds to what is already waiting: with a count of 2, two messages from others and one of the
    // user's own make 4.
    const count = isThreadLoading ? 0 : news.filter(({ from }) => from === 'them').length;
    if (count > 0) scroller.state.setState({ newCount: newCount + count });
  }, [scroller, comments, postId, range, isKnown, messages]);

  useEffect(() => {
    const loadNearby = () => {
      if (list.current) loadWhatIsNear(view, list.current);
    };
    let frame = 0;
    const followPages = ({ stretches }: PagesState, before: PagesState) => {
      // Other changes of the page state do not alter which messages are there. Several new
      // stretches before the next frame lead to one measurement.
      if (stretches === before.stretches) return;
      cancelAnimationFrame(frame);
      // The new messages must be rendered before their distance can be measured.
      frame = requestAnimationFrame(loadNearby);
    };
    const stops = [
      scroller.onMove(loadNearby),
      history.pages.state.subscribe(followPages),
      comments.pages.state.subscribe(followPages),
    ];
    return () => {
      cancelAnimationFrame(frame);
      for (const stop of stops) stop();
    };
  }, [view, scroller, history, comments, list]);
}

/** Comments open at their end. After closing them, the reader is back at the same place in the channel. */
function useThreadPlace({ scroller, comments }: ConversationView): void {
  const postId = useStore(comments.state, (thread) => thread.postId);
  const leadsToPost = useStore(comments.state, (thread) => thread.leadsToPost);
  const shownPostId = useRef(postId);
  const placeBefore = useRef<ReadingPlace>(0);
  useLayoutEffect(() => {
    const before = shownPostId.current;
    shownPostId.current = postId;
    // On the first run both are equal, so opening a chat does not scroll from here.
    if (before === postId) return;
    // The list already shows the comments, but the scroller still knows the reader's last place in the channel.
    if (!before) placeBefore.current = scroller.place();
    scroller.goTo(postId ? 0 : placeBefore.current);
  }, [scroller, postId]);
  // Must follow the effect above, since it replaces the place saved there: closing the comments
  // then leads to their post, not to the former place.
  useLayoutEffect(() => {
    if (postId && leadsToPost) placeBefore.current = [{ messageId: postId, offset: 0 }];
  }, [postId, leadsToPost]);
}

/** After picking days, the reader starts at their first message. */
function usePickedDaysPlace({ scroller, dates }: ConversationView, messages: readonly Message[]): void {
  const pickedIds = useStore(dates.state, (filter) => filter.messageIds);
  // Reads the latest messages without making them a dependency. Otherwise each new message would
  // take the reader back to the first one.
  const goToFirst = useEffectEvent(() => {
    const [first] = messages;
    if (first && pickedIds.size > 0) scroller.goTo([{ messageId: first.id, offset: 'middle' }]);
  });
  useLayoutEffect(() => goToFirst(), [pickedIds]);
}

/** Loads older messages, fills gaps and reads outdated messages again before the reader gets there. */
function loadWhatIsNear({ history, comments, dates, scroller }: ConversationView, list: HTMLElement): void {
  const { postId } = comments.state.getState();
  const isFiltered = !postId && dates.state.getState().range !== null;
  if (!scroller.state.getState().isReady || isFiltered) return;
  const { pages } = postId ? comments : history;
  const loaded = pages.state.getState();
  if (hasOlderPages(loaded)) {
    // Within one list height of the start the older page is loaded, within two it is only
    // prefetched. In a list 800 px high, 500 px loads, 1,200 px prefetches and 1,700 px does
    // nothing.
    const distance = distanceFromStart(list);
    if (distance < list.clientHeight) void pages.loadMore();
    else if (distance < 2 * list.clientHeight) pages.prefetchOlder();
  }
  const { top, bottom, height } = list.getBoundingClientRect();
  // A single stretch has no gaps, which saves searching the DOM on each move.
  const gaps = loaded.stretches.length > 1 ? list.querySelectorAll<HTMLElement>('[data-gap-before]') : [];
  for (const gap of gaps) {
    const place = gap.getBoundingClientRect();
    const isNear = place.bottom > top - height && place.top < bottom + height;
    // The middle of the list decides the side. With its top at 100 and a height of 600, a gap at
    // 300 asks for 'newer' and one at 500 for 'older'.
    const side = place.top < top + height / 2 ? 'newer' : 'older';
    if (isNear && gap.dataset.gapBefore) void pages.fillGap(gap.dataset.gapBefore, side);
  }
  pages.refresh(() => nearbyMessageIds(list));
}
