import { createStore, type StoreApi } from 'zustand/vanilla';
import { highlightMessage } from './highlight-message';
import {
  distanceFromEnd,
  distanceFromStart,
  drawNewestRow,
  drawRowsOnScreen,
  findRow,
  findRowBeside,
  isNearBottom,
  readPlace,
  type ReadingPlace,
  takePlace,
} from './scroll-anchor';
import { type PushedEnd, slideUp } from './slide-up';

/** How long a smooth scroll may stand still before it counts as stopped. */
const SMOOTH_SCROLL_MS = 520;
/** What of the list stays on screen when a page is turned. */
const PAGE_OVERLAP = 1 / 8;

export interface ScrollerState {
  isAtBottom: boolean;
  /** False while the list waits to be shown at a message that was asked for. */
  isReady: boolean;
  /** Messages of others that came while the reader was further up. */
  newCount: number;
}

export type ListScroller = ReturnType<typeof createListScroller>;

/**
 * Places the list of messages. Whatever `goTo` was asked for holds until the reader scrolls: rows that nobody has come
 * near yet have no true heights, and pictures arrive later still, so after every change the list is put there again.
 * It scrolls from its end, where nothing needs to be measured for that.
 */
export function createListScroller() {
  const state: StoreApi<ScrollerState> = createStore(() => ({ isAtBottom: true, isReady: true, newCount: 0 }));
  const listeners = new Set<() => void>();
  let list: HTMLElement | null = null;
  let place: ReadingPlace = 0;
  /** Where the list was put last, to tell the reader's own scrolling from that. */
  let placedAt = 0;
  let placedHeight = 0;
  let smoothScroll: ReturnType<typeof setTimeout> | undefined;
  let pushed: PushedEnd | null = null;

  const tell = () => {
    for (const listener of listeners) listener();
  };

  const noteState = (element: HTMLElement) => {
    placedAt = element.scrollTop;
    placedHeight = element.scrollHeight;
    const isAtBottom = smoothScroll !== undefined || isNearBottom(element);
    const { newCount } = state.getState();
    state.setState({ isAtBottom, newCount: isAtBottom ? 0 : newCount });
  };

  const isResting = () => place === 0 && placedAt === 0 && smoothScroll === undefined;

  /** Puts the list back where it belongs. */
  const keepPlace = () => {
    if (!list || smoothScroll || isResting()) return;
    place = takePlace(list, place) ?? readPlace(list);
    noteState(list);
  };

  /** Brings the list to a place: 0 is its end. */
  const goTo = (target: ReadingPlace, { smooth = false } = {}) => {
    if (target === 0 && isResting()) {
      if (list) drawNewestRow(list);
      return;
    }
    endSmoothScroll();
    place = target;
    if (!list) return;
    if (smooth && target === 0) glideToEnd(list);
    else keepPlace();
    drawRowsOnScreen(list);
    keepPlace();
  };

  /** Shows a message in the middle of the list and lets it light up; false when it is not drawn. */
  const showMessage = (messageId: string): boolean => {
    const row = list && findRow(list, messageId);
    if (!row) return false;
    goTo([{ messageId, offset: 'middle' }]);
    highlightMessage(row);
    return true;
  };

  /** For a message that is about to go: whoever came to it by the keyboard goes on from the one beside it. */
  const passFocusOn = (messageId: string) => {
    const neighbour = list && findRowBeside(list, messageId);
    requestAnimationFrame(() => {
      if (document.activeElement === document.body) neighbour?.focus({ preventScroll: true });
    });
  };

  /** Shows what comes before (-1) or after (1) the messages on screen. */
  const turnPage = (direction: -1 | 1) =>
    list?.scrollBy({ top: direction * list.clientHeight * (1 - PAGE_OVERLAP), behavior: 'instant' });

  /** Slides over the last screen alone: on a longer way there are messages that would have to load first. */
  const glideToEnd = (element: HTMLElement) => {
    const way = Math.min(distanceFromEnd(element), element.clientHeight);
    const isSmooth = way > 1 && !matchMedia('(prefers-reduced-motion: reduce)').matches;
    element.scrollTo({ top: isSmooth ? -way : 0, behavior: 'instant' });
    if (isSmooth) {
      awaitSmoothScroll();
      element.scrollTo({ top: 0, behavior: 'smooth' });
    }
    noteState(element);
  };

  /** Counts as being at the end until it is there. What stops on the way is put there. */
  const awaitSmoothScroll = () => {
    clearTimeout(smoothScroll);
    smoothScroll = setTimeout(() => {
      endSmoothScroll();
      keepPlace();
      tell();
    }, SMOOTH_SCROLL_MS);
  };

  const endSmoothScroll = () => {
    clearTimeout(smoothScroll);
    smoothScroll = undefined;
  };

  const handleScroll = () => {
    if (!list || list.scrollTop === placedAt) return;
    // Shorter messages may leave less to scroll than there was: it is the browser that has gone to the start then.
    if (list.scrollHeight < placedHeight && distanceFromStart(list) < 2) {
      keepPlace();
      return;
    }
    const distance = distanceFromEnd(list);
    if (smoothScroll && distance > 1 && distance < Math.abs(placedAt)) {
      awaitSmoothScroll();
    } else {
      endSmoothScroll();
      place = readPlace(list);
    }
    noteState(list);
    tell();
  };

  /** Whoever takes hold of the list goes nowhere else. */
  const handleGrasp = () => {
    if (!list || !smoothScroll) return;
    endSmoothScroll();
    place = readPlace(list);
  };

  /** Lets the messages slide up instead of jumping when new ones come below `lastId`. Called before they are scrolled. */
  const pushUp = (lastId: string) => {
    pushed ??= { lastId, distance: Math.abs(placedAt) };
  };

  const attach = (element: HTMLElement, content: HTMLElement) => {
    list = element;
    element.addEventListener('scroll', handleScroll, { passive: true });
    element.addEventListener('wheel', handleGrasp, { passive: true });
    element.addEventListener('pointerdown', handleGrasp);
    // It reports when the rows on screen have their true heights, and before the page is painted.
    const observer = new ResizeObserver(() => {
      keepPlace();
      tell();
      if (pushed) slideUp(element, content, pushed);
      pushed = null;
    });
    observer.observe(element);
    observer.observe(content);
    return () => {
      endSmoothScroll();
      observer.disconnect();
      element.removeEventListener('scroll', handleScroll);
      element.removeEventListener('wheel', handleGrasp);
      element.removeEventListener('pointerdown', handleGrasp);
      list = null;
    };
  };

  return {
    state,
    attach,
    goTo,
    showMessage,
    passFocusOn,
    turnPage,
    pushUp,
    keepPlace,
    place: () => place,
    /** Tells of every scroll and every change of layout; returns the function that stops it. */
    onMove: (listener: () => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
