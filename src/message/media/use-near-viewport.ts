import { type RefObject, useEffect, useState } from 'react';

const MARGIN = '900px';

/** Whether an element has ever come close to the visible area of the window or of its list. */
export function useNearViewport(target: RefObject<Element | null>): boolean {
  const [isNear, setIsNear] = useState(typeof IntersectionObserver === 'undefined');

  useEffect(() => {
    const element = target.current;
    if (isNear || !element) return;
    const observer = new IntersectionObserver((entries) => setIsNear(entries.some((entry) => entry.isIntersecting)), {
      rootMargin: MARGIN,
      // Browsers without this option wait until the element is on screen.
      scrollMargin: MARGIN,
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [isNear, target]);

  return isNear;
}
