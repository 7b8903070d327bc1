import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Chat } from '../../core/records/chat';
import { useChatStore } from '../../core/stores/chat-store';
import type { SeenRows } from '../gestures/seen-rows';
import { approachRowRange, FIRST_ROWS, isSameRange, nextRowRange, type RowRange } from './row-range';

/** Rows are drawn when they are this near to the visible part. */
const REACH_PX = 700;

interface Drawn {
  resetKey: string;
  range: RowRange;
  /** The chat of the focused row. It stays wherever the user scrolls, so that the keyboard can go on from there. */
  heldId?: string;
}

/**
 * Draws only the rows near the visible part of a long list. Visible rows stay in place when other rows move past them.
 * A new `resetKey` scrolls to the top.
 */
export function useRowWindow(
  list: RefObject<HTMLElement | null>,
  rows: readonly Chat[],
  resetKey: string,
  seen: SeenRows,
) {
  const rowsRef = useRef<HTMLDivElement>(null);
  const [drawn, setDrawn] = useState<Drawn>({ resetKey, range: FIRST_ROWS });
  const shown = useRef({ rows, first: 0 });

  useLayoutEffect(() => {
    shown.current.first = 0;
    list.current?.scrollTo({ top: 0 });
  }, [list, resetKey]);

  useLayoutEffect(() => {
    const { rows: before, first } = shown.current;
    shown.current.rows = rows;
    const shift = first > 0 ? shiftOfRows(before, rows, first) : 0;
    seen.follow(rows, shift);
    if (shift !== 0) list.current?.scrollBy({ top: shift * measureRow(rowsRef.current) });
  }, [list, rows, seen]);

  const movedAt = useChatStore((state) => state.movedAt);
  useLayoutEffect(() => seen.forget(), [seen, resetKey, movedAt]);

  useEffect(() => {
    const scroller = list.current;
    if (!scroller) return;
    let wanted = FIRST_ROWS;
    let range = FIRST_ROWS;
    let frame = 0;

    const readVisible = (rowHeight: number) => {
      const top = topOf(scroller) - topOf(rowsRef.current);
      const bottom = top + scroller.clientHeight;
      return { start: Math.max(0, Math.floor(top / rowHeight)), end: Math.ceil(bottom / rowHeight) };
    };
    const update = () => {
      frame = 0;
      const rowHeight = measureRow(rowsRef.current);
      const visible = readVisible(rowHeight);
      const { length } = shown.current.rows;
      shown.current.first = visible.start;
      wanted = nextRowRange(wanted, visible, Math.ceil(REACH_PX / rowHeight), length);
      if (isSameRange(range, wanted)) return;
      range = approachRowRange(range, wanted, visible);
      const held = rowsRef.current?.querySelector<HTMLElement>('[data-chat-id]:focus-within');
      setDrawn({ resetKey, range, heldId: held?.dataset.chatId });
      schedule();
    };
    const schedule = () => {
      frame ||= requestAnimationFrame(update);
    };

    scroller.addEventListener('scroll', schedule, { passive: true });
    return () => {
      scroller.removeEventListener('scroll', schedule);
      cancelAnimationFrame(frame);
    };
  }, [list, resetKey]);

  const { range, heldId }: Omit<Drawn, 'resetKey'> = drawn.resetKey === resetKey ? drawn : { range: FIRST_ROWS };
  const heldPlace = heldId === undefined ? -1 : rows.findIndex(({ id }) => id === heldId);
  const isDrawn = (place: number): boolean =>
    (place >= range.start && place < range.end) || (heldPlace >= 0 && Math.abs(place - heldPlace) <= 1);
  return { isDrawn, rowsRef };
}

/** How many rows the list has moved at a place. A single chat that jumped away from there does not count. */
export function shiftOfRows(before: readonly Chat[], after: readonly Chat[], place: number): number {
  const shifts = before.slice(place, place + 2).map(({ id }) => {
    const index = after.findIndex((chat) => chat.id === id);
    return index < 0 ? Infinity : index - before.findIndex((chat) => chat.id === id);
  });
  const shift = shifts.reduce((least, next) => (Math.abs(next) < Math.abs(least) ? next : least), Infinity);
  return Number.isFinite(shift) ? shift : 0;
}

const topOf = (element: HTMLElement | null): number => element?.getBoundingClientRect().top ?? 0;

const measureRow = (rows: HTMLElement | null): number =>
  rows?.querySelector<HTMLElement>('[role="group"]')?.offsetHeight ?? Infinity;
