import { type PointerEvent, useRef } from 'react';
import { spendPress } from '../../core/user-acts';
import { readSwipe } from './viewer-gestures';

/** Swiping sideways over a video seeks in it. The whole width means one minute, and the shortest swipe 5 seconds. */
export function useSwipeSeek(
  seekBy: (seconds: number) => void,
  { isOff, hasNeighbours }: { isOff: boolean; hasNeighbours: boolean },
) {
  const start = useRef({ x: 0, y: 0, at: 0 });
  return {
    start: ({ clientX, clientY, timeStamp }: PointerEvent) => {
      start.current = { x: clientX, y: clientY, at: timeStamp };
    },
    /** Returns whether the position has changed. */
    end: ({ clientX, clientY, timeStamp, pointerType, currentTarget, target }: PointerEvent): boolean => {
      const [dx, dy] = [clientX - start.current.x, clientY - start.current.y];
      // Buttons also count a press that slips.
      if (target instanceof HTMLVideoElement && Math.hypot(dx, dy) > 8) spendPress();
      if (isOff || (target as Element).closest('[data-own-gestures]')) return false;
      const isTurn = hasNeighbours && pointerType === 'touch' && readSwipe(dx, dy, timeStamp - start.current.at);
      const seconds = isTurn ? 0 : swipeSeconds(dx, dy, currentTarget.clientWidth || window.innerWidth);
      if (seconds !== 0) seekBy(seconds);
      return seconds !== 0;
    },
  };
}

/** The seconds for a swipe; 0 when the movement is not a swipe. */
export function swipeSeconds(dx: number, dy: number, width: number): number {
  const distance = Math.abs(dx);
  if (distance <= Math.max(36, Math.abs(dy))) return 0;
  return Math.sign(dx) * Math.max(5, Math.round((distance / width) * 60));
}
