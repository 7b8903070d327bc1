import { type PointerEvent, type RefObject, useEffect, useEffectEvent, useState } from 'react';

const MIN_SWIPE = 64;
const MIN_WHEEL = 20;
const WHEEL_PAUSE_MS = 350;

/**
 * For paging through pages side by side, with finger, mouse or wheel. `onMove` receives 1 for the next page and -1 for
 * the previous one.
 */
export function usePageGestures(screen: RefObject<HTMLElement | null>, onMove: (step: 1 | -1) => void) {
  const [drag, setDrag] = useState<{ startX: number; offset: number } | null>(null);
  const move = useEffectEvent(onMove);

  useEffect(() => {
    const element = screen.current;
    let acceptedAt = -Infinity;
    const handleWheel = (event: WheelEvent) => {
      const { deltaX, deltaY, timeStamp } = event;
      const delta = Math.abs(deltaX) > Math.abs(deltaY) ? deltaX : deltaY;
      if (Math.abs(delta) < MIN_WHEEL || timeStamp - acceptedAt < WHEEL_PAUSE_MS) return;
      acceptedAt = timeStamp;
      event.preventDefault();
      move(delta > 0 ? 1 : -1);
    };
    // React's wheel handlers are passive, so they could not stop the page from scrolling.
    element?.addEventListener('wheel', handleWheel, { passive: false });
    return () => element?.removeEventListener('wheel', handleWheel);
  }, [screen]);

  const handlePointerDown = (event: PointerEvent<HTMLElement>) => {
    const isOnButton = event.target instanceof Element && event.target.closest('button') !== null;
    if (!event.isPrimary || event.button !== 0 || isOnButton) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    setDrag({ startX: event.clientX, offset: 0 });
  };
  const handlePointerMove = (event: PointerEvent) => {
    if (drag) setDrag({ ...drag, offset: event.clientX - drag.startX });
  };
  const handlePointerEnd = () => {
    if (drag && Math.abs(drag.offset) >= MIN_SWIPE) onMove(drag.offset < 0 ? 1 : -1);
    setDrag(null);
  };

  return {
    /** The distance by which the pages follow the finger, in pixels. */
    offset: drag?.offset ?? 0,
    isDragging: drag !== null,
    handlers: {
      onPointerDown: handlePointerDown,
      onPointerMove: handlePointerMove,
      onPointerUp: handlePointerEnd,
      onPointerCancel: handlePointerEnd,
    },
  };
}
