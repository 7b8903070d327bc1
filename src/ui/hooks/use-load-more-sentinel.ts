import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { findScroller } from '../find-scroller';

const REACH = 320;

/**
 * Loads the next part of a list before the user reaches its end. Calls `onReach` once when the element after the last
 * item comes near. A new `resetKey` (the number of items, the cursor) allows the next call.
 */
export function useLoadMoreSentinel<E extends HTMLElement = HTMLDivElement>(
  enabled: boolean,
  onReach: () => void,
  resetKey: unknown,
  distance = REACH,
): RefObject<E | null> {
  const sentinel = useRef<E>(null);
  const reach = useEffectEvent(onReach);

  useEffect(() => {
    const element = sentinel.current;
    if (!enabled || !element) return;
    return watchApproach(element, distance, () => reach());
  }, [enabled, resetKey, distance]);

  return sentinel;
}

/** Calls `onNear` once when the element comes near the visible part of its list. Returns a function that stops this. */
function watchApproach(element: HTMLElement, distance: number, onNear: () => void): () => void {
  const scroller = findScroller(element);
  const observer = new IntersectionObserver(
    (entries) => {
      if (!entries.some((entry) => entry.isIntersecting)) return;
      observer.disconnect();
      onNear();
    },
    { root: scroller, rootMargin: `0px 0px ${distance}px 0px` },
  );
  observer.observe(element);
  return () => observer.disconnect();
}
