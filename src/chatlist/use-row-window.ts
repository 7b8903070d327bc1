import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import type { Chat } from '../core/records/chat';

const STEP = 80;
/** Rows are drawn before they come this near to the visible part. */
const REACH_PX = 700;

/** The rows of a list that are drawn, from the first one up to the one after the last. */
export interface RowRange {
  start: number;
  end: number;
}

const FIRST_ROWS: RowRange = { start: 0, end: STEP };

/**
 * The rows that have to be drawn while others are on screen. It changes only when the end of what is drawn comes near,
 * and then holds three steps at most, so that a list of thousands costs no more than a short one.
 */
export function nextRowRange(drawn: RowRange, visible: RowRange, reach: number, count: number): RowRange {
  const hasRowsAbove = drawn.start === 0 || visible.start - reach >= drawn.start;
  const hasRowsBelow = drawn.end >= count || visible.end + reach <= drawn.end;
  if (hasRowsAbove && hasRowsBelow) return drawn;
  const step = Math.floor((visible.start + visible.end) / 2 / STEP);
  return { start: Math.max(0, step - 1) * STEP, end: (step + 2) * STEP };
}

/**
 * Draws only the part of a long list that is near the visible one. The rows on screen stay where they are when others
 * move past them; a new `resetKey` begins at the top.
 */
export function useRowWindow(list: RefObject<HTMLElement | null>, rows: readonly Chat[], resetKey: string) {
  const rowsRef = useRef<HTMLDivElement>(null);
  const [drawn, setDrawn] = useState({ resetKey, range: FIRST_ROWS });
  const range = drawn.resetKey === resetKey ? drawn.range : FIRST_ROWS;
  const shown = useRef({ rows, first: 0 });

  useLayoutEffect(() => {
    shown.current.first = 0;
    list.current?.scrollTo({ top: 0 });
  }, [list, resetKey]);

  useLayoutEffect(() => {
    const { rows: before, first } = shown.current;
    shown.current.rows = rows;
    const shift = first > 0 ? shiftOfRows(before, rows, first) : 0;
    if (shift !== 0) list.current?.scrollBy({ top: shift * measureRow(rowsRef.current) });
  }, [list, rows]);

  useLayoutEffect(() => {
    const scroller = list.current;
    if (!scroller) return;
    const update = () => {
      const rowHeight = measureRow(rowsRef.current);
      const top = scroller.scrollTop - (rowsRef.current?.offsetTop ?? 0);
      const start = Math.max(0, Math.floor(top / rowHeight));
      const visible = { start, end: Math.ceil((top + scroller.clientHeight) / rowHeight) };
      shown.current.first = scroller.scrollTop > 0 ? start : 0;
      setDrawn((current) => {
        const known = current.resetKey === resetKey ? current.range : FIRST_ROWS;
        const next = nextRowRange(known, visible, Math.ceil(REACH_PX / rowHeight), shown.current.rows.length);
        return next === current.range ? current : { resetKey, range: next };
      });
    };
    scroller.addEventListener('scroll', update, { passive: true });
    return () => scroller.removeEventListener('scroll', update);
  }, [list, resetKey]);

  return { range, rowsRef };
}

/** By how many rows the list has moved at a place. A chat that jumped away from there does not count. */
export function shiftOfRows(before: readonly Chat[], after: readonly Chat[], place: number): number {
  const shifts = before.slice(place, place + 2).map(({ id }) => {
    const index = after.findIndex((chat) => chat.id === id);
    return index < 0 ? Infinity : index - before.findIndex((chat) => chat.id === id);
  });
  const shift = shifts.reduce((least, next) => (Math.abs(next) < Math.abs(least) ? next : least), Infinity);
  return Number.isFinite(shift) ? shift : 0;
}

const measureRow = (rows: HTMLElement | null): number =>
  rows?.querySelector<HTMLElement>('[role="group"]')?.offsetHeight ?? Infinity;
