/*
 * Checks the layout of the month grid and the round trip between dates and their text. Months
 * count from 0, as in `Date`, so 2 is March.
 */
import { describe, expect, it } from 'vitest';
import { formatPickerDateTime, monthGrid, parsePickerDate } from './picker-dates';

describe('monthGrid', () => {
  it.each([
    ['a month that begins on a Saturday', 2025, 2, 5, 42],
    ['a February that fills its weeks', 2027, 1, 0, 28],
    ['a month that begins on a Sunday', 2025, 5, 6, 42],
  ])('lays out %s', (_case, year, month, before, places) => {
    const grid = monthGrid(year, month);
    expect(grid).toHaveLength(places);
    // The index of day 1 equals the number of empty places before it. For March 2025 these are
    // Monday to Friday, and 5 + 31 = 36 fills up to 42.
    expect(grid.indexOf(1)).toBe(before);
  });
});

it('reads the texts that it writes, and treats all others as no date', () => {
  const text = formatPickerDateTime(new Date(2025, 2, 7, 9, 5));
  expect(text).toBe('2025-03-07T09:05');
  expect(parsePickerDate(text)).toEqual(new Date(2025, 2, 7, 9, 5));
  expect([parsePickerDate(''), parsePickerDate('завтра')]).toEqual([null, null]);
});
