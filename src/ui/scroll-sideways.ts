import type { WheelEvent } from 'react';

/** For the `onWheel` of a strip without a scrollbar: a mouse has only the one wheel to move it. */
export function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent): void {
  if (deltaX === 0) currentTarget.scrollBy({ left: deltaY });
}
