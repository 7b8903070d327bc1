import { type RefObject, type TouchEvent, useEffect, useRef } from 'react';
import { syncStatusBarTheme } from '../../platform/browser/screen-mode';
import { useCover } from '../../ui/layers/covers';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useFocusInside } from '../../ui/layers/use-focus-inside';

const EDGE = 48;
const MIN_SWIPE = 80;
const MIN_FLATNESS = 1.4;

/**
 * Makes a dark sheet behave like a page: it keeps the focus and colours the system's bars. "Back", Escape and a swipe from
 * the left edge close it. Returns the handlers for the swipe.
 */
export function useSheetFrame(sheet: RefObject<HTMLElement | null>, onClose: () => void) {
  useDismissKeys(onClose);
  useCover(null, onClose, { isWhole: true });
  useFocusInside(sheet);

  useEffect(() => {
    const isDark = document.documentElement.dataset.theme === 'dark';
    syncStatusBarTheme(true).catch(ignoreMissingBars);
    return () => {
      syncStatusBarTheme(isDark).catch(ignoreMissingBars);
    };
  }, []);

  const start = useRef<{ x: number; y: number } | null>(null);
  return {
    onTouchStart: ({ touches }: TouchEvent) => {
      const touch = touches[0];
      start.current = touch && touch.clientX <= EDGE ? { x: touch.clientX, y: touch.clientY } : null;
    },
    onTouchEnd: ({ changedTouches }: TouchEvent) => {
      const touch = changedTouches[0];
      if (!start.current || !touch) return;
      const [dx, dy] = [touch.clientX - start.current.x, touch.clientY - start.current.y];
      if (dx > MIN_SWIPE && dx > MIN_FLATNESS * Math.abs(dy)) onClose();
    },
  };
}

function ignoreMissingBars() {
  // Some devices have no bars to colour.
}
