/*
 * Checks the label of a silence at a fixed noon: missing, unreadable or past ends read as off, 90
 * minutes round up to 2 hours, and 30 hours become a date.
 */
import { expect, test } from 'vitest';
import { formatDndRemaining } from './do-not-disturb';

test.each([
  [undefined, 'Выключен'],
  ['скоро', 'Выключен'],
  ['2026-06-10T11:59:00Z', 'Выключен'],
  ['2026-06-10T12:20:00Z', 'ещё 1 ч'],
  ['2026-06-10T13:30:00Z', 'ещё 2 ч'],
  ['2026-06-11T18:00:00Z', 'до 11 июн.'],
])('silence until %s reads "%s"', (until, text) => {
  expect(formatDndRemaining(until, Date.parse('2026-06-10T12:00:00Z'))).toBe(text);
});
