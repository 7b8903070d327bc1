import { type RefObject, useEffect, useState } from 'react';

/** Whether an element has come near the window's visible part; it stays true from then on. */
export function useNearViewport(target: RefObject<Element | null>, margin = '900px'): boolean {
  const [isNear, setIsNear] = useState(typeof IntersectionObserver === 'undefined');

  useEffect(() => {
    const element = target.current;
    if (isNear || !element) return;
    const observer = new IntersectionObserver((entries) => setIsNear(entries.some((entry) => entry.isIntersecting)), {
      rootMargin: margin,
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [isNear, target, margin]);

  return isNear;
}
