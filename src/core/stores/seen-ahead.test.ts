/*
 * Checks how messages seen ahead of a group's read mark lower its unread count.
 */
import { expect, test } from 'vitest';
import { stubLocalStorage } from '../../platform/testing/memory-local-storage';
import { useChatStore } from './chat-store';
import { countUnseen, noteSeenAhead } from './seen-ahead';

// Seen are 12, 14 and 15. With the mark at 12, two lie ahead, so 3 unread leave 1. With 2 unread
// and three ahead, the result is 1, not -1.
test.each([
  ['those that were seen in their topics do not', [], 4, 10, 1],
  ['the service leaves out those before its read mark', [], 3, 12, 1],
  ['the service leaves out deleted ones', ['14'], 3, 10, 1],
  ['one does, because the mark stands before an unseen message', [], 2, 10, 1],
  ['none do in a group that was read elsewhere', [], 0, 15, 0],
])('which messages count as unread: %s', (_case, deletedIds, unread, lastReadMessageId, unseen) => {
  stubLocalStorage();
  noteSeenAhead('7', ['12', '14', '15']);
  useChatStore.getState().removeMessages('7', deletedIds);
  expect(countUnseen({ id: '7', unread, lastReadMessageId })).toBe(unseen);
});
