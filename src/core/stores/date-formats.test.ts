/*
 * Moves the device through three time zones with one existing format, and expects local days and
 * hours each time.
 */
import { expect, test } from 'vitest';
import { localFormat } from './date-formats';

test('a format that was made at home writes the day and hour of the place where the device is now', () => {
  const home = process.env.TZ;
  const format = localFormat({ day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' });
  const write = (zone: string) => {
    process.env.TZ = zone;
    return format.format(Date.parse('2025-07-12T20:15:00Z'));
  };
  // Kolkata is 5:30 ahead of UTC, so 20:15 becomes 01:45 on the 13th.
  expect(['Europe/Moscow', 'America/New_York', 'Asia/Kolkata'].map(write)).toEqual([
    '12 июл., 23:15',
    '12 июл., 16:15',
    '13 июл., 01:45',
  ]);
  // Assigning `undefined` to an environment variable would store the text "undefined".
  if (home === undefined) delete process.env.TZ;
  else process.env.TZ = home;
});
