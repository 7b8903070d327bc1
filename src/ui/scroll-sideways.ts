import type { WheelEvent } from 'react';

/** For the `onWheel` of a strip without a scrollbar. A mouse has only one wheel, so it must scroll sideways there. */
export function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent): void {
  if (deltaX === 0) currentTarget.scrollBy({ left: deltaY });
}
