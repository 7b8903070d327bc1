import { useRef } from 'react';

/** Ignores the click that a browser sends after a gesture, so that it presses nothing. */
export interface ClickGuard {
  raise: () => void;
  lowerAfter: (ms: number) => void;
  isUp: () => boolean;
  /** Returns whether to ignore a click. The next click counts again. */
  takesClick: () => boolean;
}

export function useClickGuard(): ClickGuard {
  const isUp = useRef(false);
  return {
    raise: () => {
      isUp.current = true;
    },
    lowerAfter: (ms) => {
      setTimeout(() => {
        isUp.current = false;
      }, ms);
    },
    isUp: () => isUp.current,
    takesClick: () => {
      const wasUp = isUp.current;
      isUp.current = false;
      return wasUp;
    },
  };
}
