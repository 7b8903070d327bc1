import { useState } from 'react';
import { useLoadMoreSentinel } from './use-load-more-sentinel';

/**
 * Renders a long list in parts. Put `end` on an element after the last item: when that element comes near, `shown`
 * grows by one step.
 */
export function useGrowingList<Item>(items: readonly Item[], step: number, isSuspended = false) {
  const [count, setCount] = useState(step);
  const end = useLoadMoreSentinel(!isSuspended && items.length > count, () => setCount(count + step), count);
  return { shown: items.slice(0, count), end };
}
