import { type RefObject, useEffect, useState } from 'react';

/** Whether an element has ever come close to the visible area of the window or of its list. */
export function useNearViewport(target: RefObject<Element | null>, margin = '900px'): boolean {
  const [isNear, setIsNear] = useState(typeof IntersectionObserver === 'undefined');

  useEffect(() => {
    const element = target.current;
    if (isNear || !element) return;
    const observer = new IntersectionObserver((entries) => setIsNear(entries.some((entry) => entry.isIntersecting)), {
      rootMargin: margin,
      // Browsers without this option wait until the element is on screen.
      scrollMargin: margin,
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [isNear, target, margin]);

  return isNear;
}
