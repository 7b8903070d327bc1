/*
 * Checks the two pure rules of the read tracker, how much of a row must be visible and how many
 * messages stay unread, without a DOM or store.
 */
import { expect, test } from 'vitest';
import type { Message } from '../../core/records/message';
import { isRowRead, unreadAfter } from './use-read-tracker';

test.each([
  ['a short row, as a whole', 20, 20, true],
  ['most of a short row', 20, 19, false],
  ['24 px of a small one', 40, 24, true],
  ['half of a large one', 100, 50, true],
  ['less than half of it', 100, 49, false],
  ['120 px of a picture', 900, 120, true],
  ['nothing', 40, 0, false],
  ['a row without height', 0, 0, false],
])('%s', (_case, height, visiblePart, isRead) => expect(isRowRead(height, visiblePart)).toBe(isRead));

const message = (id: string, fields: Partial<Message> = {}) => ({ id, from: 'them', ...fields }) as Message;

test('only seen messages stop being unread', () => {
  const messages = [
    message('9'),
    message('10'),
    message('11', { from: 'me' }),
    message('12', { parentMessageId: '9' }),
  ];
  // After '8', only 9 and 10 count, because 11 is the user's own and 12 is a comment. So 3 drops
  // to 2.
  const left = (unread: number, id: string) => unreadAfter({ unread, messages }, id);
  expect([left(3, '8'), left(3, '9'), left(3, '10'), left(0, '8')]).toEqual([2, 1, 0, 0]);
});
