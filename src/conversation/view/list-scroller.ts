import { createStore, type StoreApi } from 'zustand/vanilla';
import { highlightMessage } from './highlight-message';
import {
  captureScrollAnchors,
  distanceFromEnd,
  findRow,
  isNearBottom,
  restoreAnchor,
  type ScrollAnchor,
} from './scroll-anchor';

const SMOOTH_SCROLL_MS = 520;
const PUSH_LIMIT = 0.6;

export interface ScrollerState {
  isAtBottom: boolean;
  /** False while the list waits to be shown at a message that was asked for. */
  isReady: boolean;
  /** Messages of others that came while the reader was further up. */
  newCount: number;
}

/** Where the reader is: at the end, or at these messages. */
export type ReadingPlace = 'end' | readonly ScrollAnchor[];

export type ListScroller = ReturnType<typeof createListScroller>;

/**
 * Keeps the reader's place in the list of messages. The list scrolls from its end, so whatever changes above the
 * reader moves nothing by itself; after all other changes the messages on screen are put back in their place.
 */
export function createListScroller() {
  const state: StoreApi<ScrollerState> = createStore(() => ({ isAtBottom: true, isReady: true, newCount: 0 }));
  const listeners = new Set<() => void>();
  let list: HTMLElement | null = null;
  let content: HTMLElement | null = null;
  let place: ReadingPlace = 'end';
  /** Where the list was put last, to tell the reader's own scrolling from that. */
  let placedAt = 0;
  let smoothScroll: ReturnType<typeof setTimeout> | undefined;
  /** The message that was the last before new ones came, and how far the reader was from the end. */
  let pushed: { lastId: string; distance: number } | null = null;

  const notePlace = () => {
    if (!list) return;
    const isAtBottom = smoothScroll !== undefined || isNearBottom(list);
    place = isAtBottom ? 'end' : captureScrollAnchors(list);
    placedAt = list.scrollTop;
    const { newCount } = state.getState();
    state.setState({ isAtBottom, newCount: isAtBottom ? 0 : newCount });
  };

  const tell = () => {
    for (const listener of listeners) listener();
  };

  const handleScroll = () => {
    if (!list || list.scrollTop === placedAt) return;
    const distance = distanceFromEnd(list);
    const isOnItsWay = distance > 1 && distance < Math.abs(placedAt);
    if (smoothScroll && isOnItsWay) awaitSmoothScroll();
    else endSmoothScroll();
    notePlace();
    tell();
  };

  /** Puts the messages on screen back where they were. At the end they stay by themselves, without any measuring. */
  const keepPlace = () => {
    if (!list || place === 'end') return;
    restoreAnchor(list, place);
    placedAt = list.scrollTop;
  };

  /** Counts as being at the end until it is there, or until it stops or turns back on the way. */
  const awaitSmoothScroll = () => {
    clearTimeout(smoothScroll);
    smoothScroll = setTimeout(() => {
      endSmoothScroll();
      notePlace();
      tell();
    }, SMOOTH_SCROLL_MS);
  };

  const endSmoothScroll = () => {
    clearTimeout(smoothScroll);
    smoothScroll = undefined;
  };

  const scrollToBottom = ({ smooth = false } = {}) => {
    const isThere = place === 'end' && placedAt === 0 && smoothScroll === undefined;
    if (!list || isThere) return;
    endSmoothScroll();
    const isSmooth = smooth && !matchMedia('(prefers-reduced-motion: reduce)').matches && distanceFromEnd(list) > 1;
    if (isSmooth) awaitSmoothScroll();
    list.scrollTo({ top: 0, behavior: isSmooth ? 'smooth' : 'instant' });
    notePlace();
  };

  /** Goes to a place that was read before. */
  const returnTo = (target: ReadingPlace) => {
    if (!list || target === 'end') return scrollToBottom();
    endSmoothScroll();
    restoreAnchor(list, target);
    notePlace();
  };

  /** Shows a message in the middle of the list; false when it is not drawn. */
  const showMessage = (messageId: string): boolean => {
    if (!list || !highlightMessage(list, messageId)) return false;
    endSmoothScroll();
    notePlace();
    const isShown = ({ messageId: id }: ScrollAnchor) => id === messageId;
    // It stays in the middle while the messages around it take their final heights.
    if (place !== 'end') place = [...place.filter(isShown), ...place];
    return true;
  };

  /** Lets the messages slide up instead of jumping when new ones come below `lastId`. Called before they are scrolled. */
  const pushUp = (lastId: string) => {
    pushed ??= { lastId, distance: Math.abs(placedAt) };
  };

  const slide = ({ lastId, distance }: { lastId: string; distance: number }) => {
    const rows = list?.querySelectorAll('[data-msg-id]');
    const newest = rows?.[rows.length - 1]?.getBoundingClientRect();
    const last = list && findRow(list, lastId)?.getBoundingClientRect();
    if (!list || !newest || !last) return;
    const height = newest.bottom - last.bottom + distance;
    if (height <= 0 || height > list.clientHeight * PUSH_LIMIT) return;
    const duration = Number.parseFloat(getComputedStyle(list).getPropertyValue('--motion')) * 1000;
    const easing = getComputedStyle(list).getPropertyValue('--ease');
    const frames = [{ transform: `translateY(${height}px)` }, { transform: 'none' }];
    if (duration > 0) content?.animate(frames, { duration, easing, composite: 'accumulate' });
  };

  const attach = (element: HTMLElement, inner: HTMLElement) => {
    list = element;
    content = inner;
    element.addEventListener('scroll', handleScroll, { passive: true });
    // It reports when all rows have their true heights, and before the page is painted.
    const observer = new ResizeObserver(() => {
      keepPlace();
      tell();
      if (pushed) slide(pushed);
      pushed = null;
    });
    observer.observe(element);
    observer.observe(inner);
    return () => {
      endSmoothScroll();
      observer.disconnect();
      element.removeEventListener('scroll', handleScroll);
      list = null;
    };
  };

  return {
    state,
    attach,
    scrollToBottom,
    returnTo,
    showMessage,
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
