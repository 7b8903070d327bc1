/*
 * Checks how the user's own mark is added to and removed from the status entries of a message, in
 * a table of before and after.
 */
import { expect, test } from 'vitest';
import type { MessageStatusEntry } from '../../core/records/message';
import { withOwnMark } from './use-message-statuses';

const status = { id: '8', title: 'Готово', color: '#00A500' };
const entry = (...userIds: number[]): MessageStatusEntry => ({
  ...status,
  id: 8,
  count: userIds.length,
  userIds,
  createdAt: null,
});

// User 5 sets or clears the mark. Setting it twice leaves one id, and an entry without users
// vanishes.
test.each([
  ['the first mark', [], true, [entry(5)]],
  ['one more', [entry(1, 2)], true, [entry(1, 2, 5)]],
  ['one that is there', [entry(5)], true, [entry(5)]],
  ['the last one taken back', [entry(5)], false, []],
  ['one of several taken back', [entry(1, 5)], false, [entry(1)]],
])('%s', (_case, before, isSet, after) => {
  expect(withOwnMark(before, status, { userId: 5, isSet })).toEqual(after);
});
