import { type RefObject, useEffect, useEffectEvent } from 'react';

/**
 * Follows a single finger on an element. When `onMove` returns true, the browser does not scroll. The listener is not
 * React's own, because React's touch listeners cannot prevent scrolling.
 */
export function useTouchMove(element: RefObject<HTMLElement | null>, onMove: (touch: Touch) => boolean): void {
  const move = useEffectEvent((event: TouchEvent) => {
    const [touch, ...others] = event.touches;
    if (touch && others.length === 0 && onMove(touch) && event.cancelable) event.preventDefault();
  });

  useEffect(() => {
    const target = element.current;
    if (!target) return;
    const listener = (event: TouchEvent) => move(event);
    target.addEventListener('touchmove', listener, { passive: false });
    return () => target.removeEventListener('touchmove', listener);
  }, [element]);
}
