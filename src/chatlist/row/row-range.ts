/** Decides which rows of a long list are drawn. */

const STEP = 80;
const ROWS_PER_FRAME = 8;

/** From the first row to the last; `end` is the index after the last row. */
export interface RowRange {
  start: number;
  end: number;
}

export const FIRST_ROWS: RowRange = { start: 0, end: STEP };

/**
 * The rows that should be drawn. The range changes only when the visible part comes near its end. It never exceeds
 * three steps, so a list of thousands is as fast as a short one.
 */
export function nextRowRange(wanted: RowRange, visible: RowRange, reach: number, count: number): RowRange {
  const hasRowsAbove = wanted.start === 0 || visible.start - reach >= wanted.start;
  const hasRowsBelow = wanted.end >= count || visible.end + reach <= wanted.end;
  if (hasRowsAbove && hasRowsBelow) return wanted;
  const step = Math.floor((visible.start + visible.end) / 2 / STEP);
  return { start: Math.max(0, step - 1) * STEP, end: (step + 2) * STEP };
}

/**
 * The next rows to draw on the way to `wanted`. Few are added at a time, so that scrolling stays smooth. Visible rows
 * come first.
 */
export function approachRowRange(drawn: RowRange, wanted: RowRange, visible: RowRange): RowRange {
  const isOnScreen = drawn.start <= visible.start && visible.end <= drawn.end;
  const { start, end } = isOnScreen ? drawn : visible;
  return {
    start: Math.max(wanted.start, start - ROWS_PER_FRAME),
    end: Math.min(wanted.end, end + ROWS_PER_FRAME),
  };
}

export const isSameRange = (a: RowRange, b: RowRange): boolean => a.start === b.start && a.end === b.end;
