/*
 * Checks what buildWidgetFeed selects, how it sorts notes and that it keeps accounts apart. The
 * small builders fill in neutral defaults, so each case names only the fields that decide its
 * result.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../core/records/chat';
import { buildWidgetFeed, type WidgetNote } from './widget-feed';

/**
 * By default a chat is neither unread nor pinned, and so would be left out.
 */
const chat = (id: string, fields: Partial<Chat>) => ({ id, name: id, unread: 0, pinned: false, ...fields }) as Chat;

const note = (id: string, fields: Partial<WidgetNote>): WidgetNote => ({
  id,
  title: id,
  pinned: false,
  updatedAt: '2026-03-01T10:00:00.000Z',
  ...fields,
});
const remindAt = (time: string, fired = false) => ({ reminder: { at: `2026-03-02T${time}:00.000Z`, fired } });

test("the widgets show the user's own chats that are unread or pinned", () => {
  // Chat 2 has nothing to show, and chat 4 is unread but not joined. The last two are pinned, yet
  // a placeholder for a user and a virtual system chat are still left out.
  const chats = [
    chat('1', { unread: 3, lastMessageId: '17' }),
    chat('2', {}),
    chat('3', { pinned: true }),
    chat('4', { unread: 1, isMember: false }),
    chat('peer:5', { pinned: true }),
    chat('system:service', { pinned: true, systemVirtual: true }),
  ];
  // Notes without an owner do not hold back the chats. A chat without a last message gets '0'.
  expect(buildWidgetFeed('1', chats, { ownerUserId: null, notes: [] }).chats).toEqual([
    { id: '1', title: '1', unread: 3, pinned: false, lastMessageId: '17' },
    { id: '3', title: '3', unread: 0, pinned: true, lastMessageId: '0' },
  ]);
});

test('the next reminder comes first, then pinned notes, then the latest ones', () => {
  // The pinned note has the earliest reminder, 07:00, but it has fired. If fired reminders
  // counted, this note would come first.
  const notes = [
    note('old', {}),
    note('late', remindAt('09:00')),
    note('new', { updatedAt: '2026-03-01T12:00:00.000Z' }),
    note('pinned', { pinned: true, ...remindAt('07:00', true) }),
    note('early', remindAt('08:00')),
  ];
  const feed = buildWidgetFeed('1', [], { ownerUserId: '1', notes });
  expect(feed.notes.map(({ id }) => id)).toEqual(['early', 'late', 'pinned', 'new', 'old']);
  // The same notes belong to user 1, so user 2 gets none of them.
  expect(buildWidgetFeed('2', [], { ownerUserId: '1', notes }).notes).toEqual([]);
});
