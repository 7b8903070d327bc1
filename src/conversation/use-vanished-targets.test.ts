/*
 * Checks how `wasDeleted` judges message 3 from the lists before and after a change. Each
 * character of a string is one message id.
 */
import { expect, test } from 'vitest';
import type { Message } from '../core/records/message';
import { wasDeleted } from './use-vanished-targets';

test('a deleted message is told apart from an unloaded one', () => {
  const list = (ids: string) => Array.from(ids, (id) => ({ id }) as Message);
  const was = (after: string, before = '12345') => wasDeleted('3', list(before), list(after));
  expect({ deleted: was('1245'), kept: was('123456'), unloaded: was('45') }).toEqual({
    deleted: true,
    kept: false,
    unloaded: false,
  });
  expect({ withItsNeighbour: was('145'), cleared: was(''), alone: was('', '3'), first: was('45', '345') }).toEqual({
    withItsNeighbour: true,
    cleared: true,
    alone: true,
    first: true,
  });
  // Here 4 went together with the oldest, 3, as when a list is unloaded from its start. With '45'
  // above, 4 was still there.
  expect(was('5', '345')).toBe(false);
  // The row `u` stays although 1 to 4 are gone, so its presence above proves no deletion.
  expect({ belowUnsent: was('u5', '1u2345') }).toEqual({ belowUnsent: false });

  // Comments are unloaded without the posts that stand before them.
  const [post, ...comments] = list('1234').map((message, index) => ({
    ...message,
    parentMessageId: index ? '1' : null,
  }));
  expect(wasDeleted('3', [post, ...comments] as Message[], [post, comments[2]] as Message[])).toBe(false);
});
