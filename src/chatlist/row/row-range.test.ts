/*
 * Checks the arithmetic that lets a long list draw only some of its rows. The tests cover the
 * range that is wanted while scrolling, the small steps in which drawing approaches it, and how
 * far the visible rows shift when the chats change order.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../../core/records/chat';
import { approachRowRange, FIRST_ROWS, nextRowRange, type RowRange } from './row-range';
import { shiftOfRows } from './use-row-window';

const VIEW = 12;
const REACH = 11;

/** The drawn rows after scrolling a list of 5000 rows to each of these places. */
function scrollTo(...places: number[]): RowRange[] {
  // Each place starts from the range of the one before, so the order of the places matters.
  let wanted = FIRST_ROWS;
  return places.map((start) => {
    wanted = nextRowRange(wanted, { start, end: start + VIEW }, REACH, 5000);
    return wanted;
  });
}

test('rows are drawn before they become visible, but never too many', () => {
  // At 57 the view ends at 69, and 11 more rows make exactly 80, so the range stays. At 58 they
  // need 81. The middle is then row 64, in the first step of 80, and the range becomes 0 to 160.
  expect(scrollTo(0, 57, 58, 137, 138, 217, 218)).toEqual([
    { start: 0, end: 80 },
    { start: 0, end: 80 },
    { start: 0, end: 160 },
    { start: 0, end: 160 },
    { start: 0, end: 240 },
    { start: 0, end: 240 },
    { start: 80, end: 320 },
  ]);
  expect(scrollTo(4000, 3931, 3930, 0)).toEqual([
    { start: 3920, end: 4160 },
    { start: 3920, end: 4160 },
    { start: 3840, end: 4080 },
    { start: 0, end: 160 },
  ]);
});

test('visible rows are drawn first', () => {
  const wanted = { start: 3920, end: 4160 };
  const visible = { start: 4000, end: 4012 };
  const first = approachRowRange(FIRST_ROWS, wanted, visible);
  // The drawn rows 0 to 80 miss the view, so drawing restarts from the visible rows with 8 more on
  // each side.
  expect(first).toEqual({ start: 3992, end: 4020 });
  expect(approachRowRange(first, wanted, visible)).toEqual({ start: 3984, end: 4028 });
  // Eight more rows would give 3913 and 4167. Both ends stop at the wanted range.
  expect(approachRowRange({ start: 3921, end: 4159 }, wanted, visible)).toEqual(wanted);
});

test('visible rows stay in place when another chat moves past them', () => {
  const rows = (ids: string) => [...ids].map((id) => ({ id }) as Chat);
  // `place` is the index of the first visible row, here 'c' at 2.
  const shiftAt = (place: number, after: string) => shiftOfRows(rows('abcdef'), rows(after), place);
  expect(shiftAt(2, 'fabcde')).toBe(1); // From below the visible rows.
  expect(shiftAt(2, 'bacdef')).toBe(0); // From above the visible rows.
  expect(shiftAt(2, 'cabdef')).toBe(0); // The first visible row itself.
  // 'b' has left from above, so 'c' moves from 2 to 1.
  expect(shiftAt(2, 'acdef')).toBe(-1);
  expect(shiftAt(2, 'xyz')).toBe(0);
});
