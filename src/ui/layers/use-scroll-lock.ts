import { useEffect } from 'react';

let locks = 0;
let previous = '';

/** Keeps the page below from scrolling for as long as anything on screen asks for it. */
export function useScrollLock(): void {
  useEffect(() => {
    const { style } = document.body;
    if (locks === 0) {
      previous = style.overflow;
      style.overflow = 'hidden';
    }
    locks += 1;
    return () => {
      locks -= 1;
      if (locks === 0) style.overflow = previous;
    };
  }, []);
}
