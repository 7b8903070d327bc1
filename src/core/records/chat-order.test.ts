/*
 * Checks the ranking of the chat list with a table of pairs in which the first chat belongs above
 * the second. Small builders make chats that carry just the fields a rule depends on. Each pair is
 * compared in both directions, so a result that ignores the order of its arguments fails as well.
 */
import { expect, test } from 'vitest';
import type { Chat } from './chat';
import { compareChatListEntries } from './chat-order';

/**
 * The cast allows chats without required fields such as `name`. `fields` is spread last, so a pin
 * replaces `pinned: false`.
 */
const chat = (id: string, fields: Partial<Chat> = {}) => ({ id, pinned: false, ...fields }) as Chat;
const at = (minute: number) => `2025-03-01T10:${String(minute).padStart(2, '0')}:00.000Z`;
/**
 * Without a minute, `pinnedAt` is null, which counts as time 0 and so sorts below dated pins.
 */
const pin = (minute?: number) => ({ pinned: true, pinnedAt: minute === undefined ? null : at(minute) });

test.each<[string, Chat, Chat]>([
  ['a pin counts more than any message', chat('1', pin(1)), chat('2', { lastMessageAt: at(59) })],
  ['the last pin is on top', chat('1', pin(2)), chat('2', { ...pin(1), lastMessageAt: at(59) })],
  ['an undated pin comes after the dated ones', chat('1', pin(1)), chat('9', pin())],
  ['of pins at one moment, the newer chat', chat('10', pin(1)), chat('9', pin(1))],
  [
    'pins of chats that only this device knows, by activity',
    chat('system:a', { ...pin(), lastMessageAt: at(1) }),
    chat('system:b', pin()),
  ],
  ['the last message', chat('1', { lastMessageAt: at(2) }), chat('2', { lastMessageAt: at(1) })],
  [
    'messages of one moment, by their number',
    chat('1', { lastMessageAt: at(1), lastMessageId: '120' }),
    chat('2', { lastMessageAt: at(1), lastMessageId: '99' }),
  ],
  [
    'the loaded message, when the summary has no time',
    chat('1', { lastMessageId: '5', messages: [{ id: '5', rawTime: at(3) }] as Chat['messages'] }),
    chat('2', { lastMessageAt: at(2), lastMessageId: 'pending-1' }),
  ],
  ['anything said before nothing said', chat('1', { lastMessageAt: at(1) }), chat('2')],
  ['a broken time counts as none', chat('1', { lastMessageAt: at(1) }), chat('2', { lastMessageAt: 'вчера' })],
  ['silent chats, the newer first', chat('10'), chat('9')],
  ['people without a chat, by number', chat('peer:10'), chat('peer:8')],
])('%s', (_rule, first, second) => {
  // Just the sign is checked, because the size varies: times one minute apart give 60000, while
  // other rules give 1.
  expect(compareChatListEntries(first, second)).toBeLessThan(0);
  expect(compareChatListEntries(second, first)).toBeGreaterThan(0);
});
