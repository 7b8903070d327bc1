/*
 * Checks the grouping, order and percentages of shareByPlace on one small set of rows.
 */
import { expect, it } from 'vitest';
import { shareByPlace } from './audience-places';

it('sums up places, largest first, and separates cities with the same name', () => {
  // The counts add up to 10, so each percentage is ten times its count. Two rows share both
  // country and city and must be merged.
  const rows = [
    { country: 'Россия', city: 'Пушкин', count: 3 },
    { country: 'Азербайджан', city: 'Пушкин', count: 1 },
    { country: 'Россия', city: '', count: 4 },
    { country: 'Россия', city: 'Пушкин', count: 2 },
    { country: '', city: '', count: 0 },
  ];
  expect(shareByPlace(rows, 'country')).toEqual([
    { place: 'Россия', count: 9, percent: 90 },
    { place: 'Азербайджан', count: 1, percent: 10 },
    { place: 'Не определено', count: 0, percent: 0 },
  ]);
  // The Russian city gets 3 + 2 = 5. The row without a city stays apart under the country alone.
  expect(shareByPlace(rows, 'city').map(({ place, count }) => [place, count])).toEqual([
    ['Пушкин · Россия', 5],
    ['Россия', 4],
    ['Пушкин · Азербайджан', 1],
    ['Не определено', 0],
  ]);
  // A total of zero must give 0 percent, not the NaN of 0 / 0.
  expect(shareByPlace([{ country: 'Россия', city: '', count: 0 }], 'country')).toMatchObject([{ percent: 0 }]);
});
