import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useDismissKeys } from './use-dismiss-keys';

const MIN_SWIPE = 80;
const MAX_SLANT = 0.6;
const TEXT_FIELDS = 'input, textarea, select, [contenteditable=""], [contenteditable="true"]';

/**
 * Lets the user close a dialog, sheet or panel with the phone's back button, Escape, or by swiping down. Only the
 * newest open one closes.
 */
export function useModalDismiss(element: RefObject<HTMLElement | null>, onClose: () => void): void {
  const isOnTop = useDismissKeys(onClose);
  const closeIfOnTop = useEffectEvent(() => {
    if (isOnTop()) onClose();
  });

  useEffect(() => {
    let start: { x: number; y: number } | null = null;

    const handleTouchStart = (event: TouchEvent) => {
      const touch = event.touches[0];
      const swiped = element.current;
      const isOwn = event.target instanceof Element && swiped?.contains(event.target) === true;
      const isArmed = isOwn && event.touches.length === 1 && !isBusyWithTouch(event.target, swiped);
      start = touch && isArmed ? { x: touch.clientX, y: touch.clientY } : null;
    };
    const handleTouchEnd = (event: TouchEvent) => {
      const touch = event.changedTouches[0];
      if (start && touch && isDismissSwipe(touch.clientX - start.x, touch.clientY - start.y)) closeIfOnTop();
      start = null;
    };
    const handleTouchCancel = () => {
      start = null;
    };

    // The listeners are on the document, because the element may appear later than this hook.
    const options = { passive: true, capture: true };
    document.addEventListener('touchstart', handleTouchStart, options);
    document.addEventListener('touchend', handleTouchEnd, options);
    document.addEventListener('touchcancel', handleTouchCancel, options);
    return () => {
      document.removeEventListener('touchstart', handleTouchStart, options);
      document.removeEventListener('touchend', handleTouchEnd, options);
      document.removeEventListener('touchcancel', handleTouchCancel, options);
    };
  }, [element]);
}

/** Whether the finger has moved down far enough to close something. Positive values mean right and down. */
function isDismissSwipe(dx: number, dy: number): boolean {
  return dy > MIN_SWIPE && Math.abs(dx) < dy * MAX_SLANT;
}

/** A touch in a text field selects text, and a touch in a scrolled list scrolls. */
function isBusyWithTouch(target: Element, swiped: HTMLElement): boolean {
  if (target.closest(TEXT_FIELDS)) return true;
  for (let element: Element | null = target; element; element = element.parentElement) {
    if (element.scrollTop > 0) return true;
    if (element === swiped) return false;
  }
  return false;
}
