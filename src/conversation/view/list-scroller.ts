import { createStore, type StoreApi } from 'zustand/vanilla';
import { goOnAtItem } from '../../ui/layers/OneStop';
import { highlightMessage } from './highlight-message';
import {
  distanceFromEnd,
  distanceFromStart,
  drawNewestRow,
  drawRowsOnScreen,
  findRow,
  isNearBottom,
  readPlace,
  type ReadingPlace,
  takePlace,
} from './scroll-anchor';
import { endSlide, type PushedEnd, slideUp } from './slide-up';

/** A smooth scroll that has not moved for this long has stopped. */
const SMOOTH_SCROLL_MS = 520;
/** The share of the list that stays on screen when the user turns a page. */
const PAGE_OVERLAP = 1 / 8;
/** Safari on computers, which has gestures but no touch screen. */
const IS_DESKTOP_SAFARI = 'GestureEvent' in globalThis && !('ontouchstart' in globalThis);

interface ScrollerState {
  isAtBottom: boolean;
  /** False while the list waits to show a requested message. */
  isReady: boolean;
  /** How many messages of others came while the reader was further up. */
  newCount: number;
}

export type ListScroller = ReturnType<typeof createListScroller>;

/**
 * Scrolls the list of messages. The place given to `goTo` holds until the reader scrolls. Rows off screen have only
 * estimated heights, and pictures load later, so the list is put back there after every change. The list scrolls from
 * its end, which needs no measuring.
 */
export function createListScroller() {
  const state: StoreApi<ScrollerState> = createStore(() => ({ isAtBottom: true, isReady: true, newCount: 0 }));
  const listeners = new Set<() => void>();
  let list: HTMLElement | null = null;
  let place: ReadingPlace = 0;
  /** Where the list was put last. Any other position means that the reader has scrolled. */
  let placedAt = 0;
  let placedHeight = 0;
  let smoothScroll: ReturnType<typeof setTimeout> | undefined;
  let pushed: PushedEnd | null = null;
  let observer: ResizeObserver | undefined;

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

  /** Puts the list back at its place after a change. */
  const keepPlace = () => {
    if (!list || smoothScroll || isResting()) return;
    place = takePlace(list, place) ?? readPlace(list);
    // Its smooth scroll by the wheel aims at a distance from the top, and would leap over the messages that were added
    // there. Setting the position ends that scroll.
    if (IS_DESKTOP_SAFARI && list.scrollHeight > placedHeight) list.scrollTo({ top: list.scrollTop });
    noteState(list);
  };

  /** Scrolls the list to a place. 0 is its end. */
  const goTo = (target: ReadingPlace, { smooth = false } = {}) => {
    if (target === 0 && isResting()) {
      if (list) drawNewestRow(list);
      return;
    }
    endSmoothScroll();
    place = target;
    if (!list) return;
    if (target !== 0) endSlide(list);
    if (smooth && target === 0) glideToEnd(list);
    else keepPlace();
    drawRowsOnScreen(list);
    keepPlace();
  };

  /** Shows a message in the middle of the list and highlights it. Returns false when the message is not rendered. */
  const showMessage = (messageId: string): boolean => {
    const row = list && findRow(list, messageId);
    if (!list || !row) return false;
    goOnAtItem(list, row);
    goTo([{ messageId, offset: 'middle' }]);
    highlightMessage(row);
    return true;
  };

  /** Scrolls smoothly, but over one screen at most. On a longer way, messages would have to load first. */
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

  /**
   * During a smooth scroll to the end, the list counts as being there. If the scroll stops too early, the list is put
   * there.
   */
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
    // When messages become shorter, the browser itself may move the list to its start. That is no scroll of the reader. A
    // list that rests at its end is moved by the reader alone.
    if (!isResting() && list.scrollHeight < placedHeight && distanceFromStart(list) < 2) {
      keepPlace();
      return;
    }
    const distance = distanceFromEnd(list);
    if (smoothScroll && distance > 1 && distance < Math.abs(placedAt)) {
      awaitSmoothScroll();
    } else {
      endSmoothScroll();
      if (!isNearBottom(list)) endSlide(list);
      place = readPlace(list);
    }
    noteState(list);
    tell();
  };

  /** Scrolls one page up (-1) or down (1). */
  const turnPage = (direction: -1 | 1) => {
    list?.scrollBy({ top: direction * list.clientHeight * (1 - PAGE_OVERLAP), behavior: 'instant' });
    // The event comes with the next frame. A message that came before it would take the reader back.
    handleScroll();
  };

  /** A touch or a turn of the wheel stops the smooth scroll. */
  const handleGrasp = () => {
    if (!list || !smoothScroll) return;
    endSmoothScroll();
    place = readPlace(list);
  };

  /** Makes the messages slide up when new ones come below `lastId`. Call this before the list scrolls to them. */
  const pushUp = (lastId: string) => {
    pushed ??= { lastId, distance: Math.abs(placedAt) };
    const content = list?.firstElementChild;
    if (!content) return;
    // A chat that does not fill the screen keeps its size. What is observed anew is reported all the same.
    observer?.unobserve(content);
    observer?.observe(content);
  };

  const attach = (element: HTMLElement, content: HTMLElement) => {
    list = element;
    element.addEventListener('scroll', handleScroll, { passive: true });
    element.addEventListener('wheel', handleGrasp, { passive: true });
    element.addEventListener('pointerdown', handleGrasp);
    // The observer runs when the rows on screen have their real heights, but before the page is painted.
    observer = new ResizeObserver(() => {
      keepPlace();
      tell();
      if (pushed && isNearBottom(element)) slideUp(element, content, pushed, tell);
      pushed = null;
    });
    observer.observe(element);
    observer.observe(content);
    return () => {
      endSmoothScroll();
      observer?.disconnect();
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
    turnPage,
    pushUp,
    keepPlace,
    place: () => place,
    /**
     * Calls the listener after every scroll and every change of layout. Returns a function that removes the listener.
     */
    onMove: (listener: () => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
