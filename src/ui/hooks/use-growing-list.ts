import { useState } from 'react';
import { useLoadMoreSentinel } from './use-load-more-sentinel';

/**
 * Draws a list that may hold thousands part by part. `end` belongs on an element after the last item: when it comes
 * near, `shown` grows by one more step.
 */
export function useGrowingList<Item>(items: readonly Item[], step: number, isSuspended = false) {
  const [count, setCount] = useState(step);
  const end = useLoadMoreSentinel(!isSuspended && items.length > count, () => setCount(count + step), count);
  return { shown: items.slice(0, count), end };
}
