import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';

const REACH = 320;

/**
 * Loads the next part of a list shortly before the user comes to its end: calls `onReach` once when the element
 * after the last item comes near. A new `resetKey` (the number of items, the cursor) makes it wait for the next time.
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

/** Reports once that the element is near the visible part of its list; returns the function that stops watching. */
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

function findScroller(element: HTMLElement): HTMLElement | null {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    if (['auto', 'scroll'].includes(getComputedStyle(parent).overflowY)) return parent;
  }
  return null;
}
