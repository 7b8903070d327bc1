import { type PointerEvent, type RefObject, type TouchEvent, useRef, useState } from 'react';
import { spendPress } from '../../core/user-acts';

/** A pull of this length shows the whole archive row. */
const PULL_PX = 72;
const HIDE_PX = 48;
const MAX_SLANT_PX = 40;
const START_PX = 4;
const PAGE_PX = 50;
const DRAG_PX = 20;

interface Point {
  x: number;
  y: number;
}

interface ArchivePullOptions {
  list: RefObject<HTMLElement | null>;
  /** Whether the list has an archive, and no selection or search is active. */
  isEnabled: boolean;
  hasTabs: boolean;
  onPage: (steps: number) => void;
  /** Whether a row is being swiped with the same finger. */
  isRowSwiped: RefObject<boolean>;
}

/** Pulling the list down from its top shows the archive row. A sideways swipe changes the tab. */
export function useArchivePull({ list, isEnabled, hasTabs, onPage, isRowSwiped }: ArchivePullOptions) {
  const [isRevealed, setIsRevealed] = useState(false);
  const slide = useRef<HTMLDivElement>(null);
  const pullStart = useRef<Point>(null);
  const pageStart = useRef<number>(null);

  const startPull = (point: Point) => {
    const canPull = isEnabled && (isRevealed || (list.current?.scrollTop ?? 0) <= 0);
    pullStart.current = canPull ? point : null;
    return canPull;
  };

  /** Returns whether the movement is a pull. The archive row then follows it. */
  const followPull = (point: Point): boolean => {
    const start = pullStart.current;
    const progress = start && readProgress(point.x - start.x, point.y - start.y, isRevealed);
    if (progress === null) return false;
    slide.current?.style.setProperty('--pull', String(progress));
    return true;
  };

  /** Returns whether the movement was long enough to show or hide the archive row. */
  const endPull = (point: Point): boolean => {
    const start = pullStart.current;
    pullStart.current = null;
    slide.current?.style.removeProperty('--pull');
    if (!start || Math.abs(point.x - start.x) >= MAX_SLANT_PX) return false;
    const dy = point.y - start.y;
    const isToggled = dy > PULL_PX || (isRevealed && dy < -HIDE_PX);
    if (isToggled) setIsRevealed(!isRevealed);
    return isToggled;
  };

  const handleListTouchStart = ({ touches }: TouchEvent) => {
    const touch = touches.length === 1 ? touches[0] : undefined;
    pageStart.current = hasTabs && touch ? touch.clientX : null;
    if (touch) startPull(pointOf(touch));
    else pullStart.current = null;
  };

  const handleListTouchEnd = ({ changedTouches }: TouchEvent) => {
    const touch = changedTouches[0];
    if (!touch || endPull(pointOf(touch))) return;
    const dx = pageStart.current === null ? 0 : touch.clientX - pageStart.current;
    if (Math.abs(dx) >= PAGE_PX && !isRowSwiped.current) onPage(dx < 0 ? 1 : -1);
  };

  const handleListTouchCancel = () => {
    pullStart.current = null;
    slide.current?.style.removeProperty('--pull');
  };

  const handleListPointerDown = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse' || event.button !== 0 || !startPull(pointOf(event))) return;
    const { style } = document.documentElement;
    const press = new AbortController();
    const finish = () => {
      press.abort();
      style.userSelect = '';
    };
    const listen = (name: 'pointermove' | 'pointerup' | 'pointercancel', handle: (point: Point) => void) =>
      window.addEventListener(name, (moved) => handle(pointOf(moved)), { signal: press.signal });

    style.userSelect = 'none';
    listen('pointermove', (point) => {
      followPull(point);
      if (point.y - event.clientY > DRAG_PX || Math.abs(point.x - event.clientX) > DRAG_PX) spendPress();
    });
    listen('pointerup', (point) => {
      endPull(point);
      finish();
    });
    listen('pointercancel', () => {
      handleListTouchCancel();
      finish();
    });
  };

  return {
    isRevealed,
    slide,
    follow: (touch: Touch) => followPull(pointOf(touch)),
    /** These handlers run in the capture phase, because rows stop some of the events. */
    listHandlers: {
      onTouchStartCapture: handleListTouchStart,
      onTouchEndCapture: handleListTouchEnd,
      onTouchCancelCapture: handleListTouchCancel,
      onPointerDownCapture: handleListPointerDown,
    },
  };
}

const pointOf = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => ({ x: clientX, y: clientY });

/** How much of the archive row a pull shows, from 0 to 1. Null when the movement is not a pull. */
function readProgress(dx: number, dy: number, isRevealed: boolean): number | null {
  const isSideways = Math.abs(dx) >= MAX_SLANT_PX || Math.abs(dx) > Math.abs(dy);
  if (isSideways || Math.abs(dy) < START_PX || (!isRevealed && dy <= 0)) return null;
  return Math.min(1, Math.max(0, (isRevealed ? 1 : 0) + dy / PULL_PX));
}
