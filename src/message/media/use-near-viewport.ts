import { type RefObject, useEffect, useState } from 'react';

/** Whether an element has come near the visible part of the window or of the list around it; it stays true then. */
export function useNearViewport(target: RefObject<Element | null>, margin = '900px'): boolean {
  const [isNear, setIsNear] = useState(typeof IntersectionObserver === 'undefined');

  useEffect(() => {
    const element = target.current;
    if (isNear || !element) return;
    const observer = new IntersectionObserver((entries) => setIsNear(entries.some((entry) => entry.isIntersecting)), {
      rootMargin: margin,
      // Browsers that do not know it wait until the element is on screen.
      scrollMargin: margin,
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [isNear, target, margin]);

  return isNear;
}
