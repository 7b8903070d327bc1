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
import { endSlide, glideUp, type PushedEnd, slideUp, stopSlide } from './slide-up';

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
  let glide: Animation | undefined;
  let pushed: PushedEnd | null = null;
  let observer: ResizeObserver | undefined;

  const tell = () => {
    for (const listener of listeners) listener();
  };

  const noteState = (element: HTMLElement) => {
    placedAt = element.scrollTop;
    placedHeight = element.scrollHeight;
    const isAtBottom = isNearBottom(element);
    const { newCount } = state.getState();
    state.setState({ isAtBottom, newCount: isAtBottom ? 0 : newCount });
  };

  const isResting = () => place === 0 && placedAt === 0;

  /** Puts the list back at its place after a change. */
  const keepPlace = () => {
    if (!list || isResting()) return;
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
    place = target;
    if (!list) return;
    if (target !== 0) endSlide(list);
    const way = smooth ? distanceFromEnd(list) : 0;
    keepPlace();
    drawRowsOnScreen(list);
    keepPlace();
    if (way > 0) glideToEnd(list, way);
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

  /**
   * Lets the messages glide to their places when the list is already at its end, where it stays whatever grows meanwhile.
   * The way is one screen at most. On a longer one, messages would have to load first.
   */
  const glideToEnd = (element: HTMLElement, way: number) => {
    glide = glideUp(element, Math.min(way, element.clientHeight), tell);
    drawRowsOnScreen(element);
  };

  /** Leaves the reader at what the glide shows now. */
  const stopGlide = () => {
    if (!list || glide?.playState !== 'running') return;
    stopSlide(list);
    place = readPlace(list);
    noteState(list);
  };

  const handleScroll = () => {
    if (!list || list.scrollTop === placedAt) return;
    // When messages become shorter, the browser itself may move the list to its start. That is no scroll of the reader. A
    // list that rests at its end is moved by the reader alone.
    if (!isResting() && list.scrollHeight < placedHeight && distanceFromStart(list) < 2) {
      keepPlace();
      return;
    }
    // During a glide, the list itself rests at its end, so only the reader can have moved it up.
    if (distanceFromEnd(list) > 1) stopGlide();
    if (!isNearBottom(list)) endSlide(list);
    place = readPlace(list);
    noteState(list);
    tell();
  };

  /** Scrolls one page up (-1) or down (1). */
  const turnPage = (direction: -1 | 1) => {
    list?.scrollBy({ top: direction * list.clientHeight * (1 - PAGE_OVERLAP), behavior: 'instant' });
    // The event comes with the next frame. A message that came before it would take the reader back.
    handleScroll();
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
    element.addEventListener('pointerdown', stopGlide);
    // The observer runs when the rows on screen have their real heights, but before the page is painted.
    observer = new ResizeObserver(() => {
      keepPlace();
      tell();
      if (pushed && isNearBottom(element)) slideUp(element, pushed, tell);
      pushed = null;
    });
    observer.observe(element);
    observer.observe(content);
    return () => {
      observer?.disconnect();
      element.removeEventListener('scroll', handleScroll);
      element.removeEventListener('pointerdown', stopGlide);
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
