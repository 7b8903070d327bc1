import { type RefObject, useLayoutEffect, useState } from 'react';
import { keepInside, noteOpening, readPlace } from '../focus/lost-focus';

/** Keeps the keyboard focus inside an open element, and returns the focus when the element closes. */
export function useFocusInside(element: RefObject<HTMLElement | null>): void {
  useReturningFocus(element);
  useKeptFocus(element);
}

/** Does not return the focus. For elements that keep it only at times. */
export function useKeptFocus(element: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const container = element.current;
    if (!container) return;
    if (!container.contains(document.activeElement)) container.focus({ preventScroll: true });
    return keepInside(container);
  }, [element]);
}

/** For elements that open within a page. Returns the focus when the element closes. */
export function useReturningFocus(element: RefObject<HTMLElement | null>): void {
  // Read during rendering, because a field inside may take the focus immediately afterwards.
  const [origin] = useState(readPlace);
  useLayoutEffect(() => {
    const opened = element.current;
    return opened ? noteOpening(opened, origin) : undefined;
  }, [element, origin]);
}
