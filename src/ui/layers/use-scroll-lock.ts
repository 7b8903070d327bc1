import { useEffect } from 'react';

let locks = 0;
let previous = '';

/** Stops the page from scrolling while at least one component needs this. */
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
