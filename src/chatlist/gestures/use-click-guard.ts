import { useRef } from 'react';

/** Keeps the click that a browser sends after a gesture from pressing what lies under it. */
export interface ClickGuard {
  raise: () => void;
  lowerAfter: (ms: number) => void;
  isUp: () => boolean;
  /** Whether a click has to be given up; the next one counts again. */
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
