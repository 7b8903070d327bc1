/** Which rows of a long list are drawn. Pure rules, without a page. */

const STEP = 80;
const ROWS_PER_FRAME = 8;

/** From the first row up to the one after the last. */
export interface RowRange {
  start: number;
  end: number;
}

export const FIRST_ROWS: RowRange = { start: 0, end: STEP };

/**
 * The rows that are wanted while others are on screen. That changes only when the end of what is drawn comes near, and
 * never holds more than three steps: a list of thousands costs no more than a short one.
 */
export function nextRowRange(wanted: RowRange, visible: RowRange, reach: number, count: number): RowRange {
  const hasRowsAbove = wanted.start === 0 || visible.start - reach >= wanted.start;
  const hasRowsBelow = wanted.end >= count || visible.end + reach <= wanted.end;
  if (hasRowsAbove && hasRowsBelow) return wanted;
  const step = Math.floor((visible.start + visible.end) / 2 / STEP);
  return { start: Math.max(0, step - 1) * STEP, end: (step + 2) * STEP };
}

/** The next part of the way there, so short that scrolling never waits for it. What is on screen comes first. */
export function approachRowRange(drawn: RowRange, wanted: RowRange, visible: RowRange): RowRange {
  const isOnScreen = drawn.start <= visible.start && visible.end <= drawn.end;
  const { start, end } = isOnScreen ? drawn : visible;
  return {
    start: Math.max(wanted.start, start - ROWS_PER_FRAME),
    end: Math.min(wanted.end, end + ROWS_PER_FRAME),
  };
}

export const isSameRange = (a: RowRange, b: RowRange): boolean => a.start === b.start && a.end === b.end;
