/*
 * Checks the birthday countdown at fixed local times: the hour must not count, the year may wrap,
 * and 29 February moves to 1 March only in common years.
 */
import { expect, it } from 'vitest';
import { daysUntilBirthday } from './friends.ts';

it.each([
  ['1994-03-01', '2026-03-01T23:50:00', 0],
  ['1994-03-01', '2026-03-02T00:10:00', 364],
  ['1994-03-30', '2026-03-28T12:00:00', 2], // across the change to summer time
  ['1996-02-29', '2026-02-28T12:00:00', 1],
  ['1996-02-29', '2028-02-28T12:00:00', 1],
  ['1990-01-01', '2026-12-31T08:00:00', 1],
])('counts the days to the birthday of %s from %s', (birthDate, now, days) => {
  expect(daysUntilBirthday(birthDate, new Date(now))).toBe(days);
});
