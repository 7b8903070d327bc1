/*
 * Checks that two overlapping pages merge without repeats, and that the merged entries then fall
 * into labelled day groups in their own order.
 */
import { expect, test } from 'vitest';
import { groupByDay, mergePages } from './system-notifications';
import type { SystemNotification } from './system-notifications-api';

test('inbox entries appear once each, grouped by day', () => {
  const entry = (key: string, at: string): SystemNotification => ({
    key,
    at,
    title: '',
    body: '',
    readAt: null,
    actionUrl: '',
    kind: '',
  });
  const [a, b, c, d] = [
    entry('a', '2026-06-10T09:00:00'),
    entry('b', '2026-06-09T23:00:00'),
    entry('c', '2026-03-05T10:00:00'),
    entry('d', ''),
  ];
  // Entry b is on both pages but is kept once. Entry d has no time, so its date is invalid and it
  // gets the group for undated entries.
  const entries = mergePages([{ notifications: [a, b] }, { notifications: [b, c, d] }]);
  const groups = groupByDay(entries, new Date('2026-06-10T12:00:00'));
  expect(groups.map(({ label, entries: ofDay }) => [label, ofDay.length])).toEqual([
    ['Сегодня', 1],
    ['Вчера', 1],
    ['5 марта', 1],
    ['Ранее', 1],
  ]);
});
