/*
 * Checks how raw chat records become chats, mostly through the read helper, which supplies an id
 * and a type so that a case names only the fields it is about. The first test covers a full
 * record, the next ones cover single rules such as names, the last message and membership, and the
 * last one feeds in malformed values. Since transformChat calls the readers of the last message,
 * bots, marks and members, these are tested through it.
 */
import { expect, test } from 'vitest';
import type { Chat } from './chat';
import { transformChat } from './transform-chat';

/**
 * The given fields are spread last, so a case can override the id and type. A null result becomes
 * an empty object, and the expectation then fails on the missing fields.
 */
const read = (record: object): Partial<Chat> => transformChat({ id: 7, type: 'dm', ...record }) ?? {};

test('a chat of the service with all possible fields', () => {
  const chat = transformChat({
    id: 12,
    type: 'dm',
    peer: {
      id: 5,
      username: 'Анна Котова',
      login: 'anna',
      phone: '89001234567',
      statuses: 'admin',
      presence: { online: true, last_seen_at: '2025-01-01T00:00:00Z' },
      relationship_status: 'Встречается',
      partner: 'Пётр',
    },
    statuses: [{ name: 'Verified', statuses: ['developer'] }],
    unreadCount: 3,
    muted: 1,
    pinnedAt: '2025-01-02T00:00:00Z',
    lastMessage: { id: 90, attachmentKind: 'photo', attachment_count: 3, sender: { id: 5 }, readAt: 'x' },
    pinnedMessages: [{ id: 80, body: 'Важно' }],
    memberCount: '2',
  });
  // The peer's statuses are a text and not a list, so 'admin' is left out. 'verified' comes from
  // the name of the entry and also sets the verified flag, as no explicit flag is given. The count
  // '2' becomes a number, and muted: 1 becomes true.
  expect(chat).toMatchObject({
    id: '12',
    kind: 'dm',
    name: 'Анна Котова',
    initials: 'АК',
    color: { fg: '#00A500' },
    peerId: '5',
    login: 'anna',
    phone: '+7 900 123-45-67',
    online: true,
    lastSeenAt: '2025-01-01T00:00:00Z',
    verified: true,
    statuses: ['verified', 'developer'],
    official: false,
    projectOfficial: false,
    relationshipPartner: 'Пётр',
    unread: 3,
    muted: true,
    pinned: true,
    subscribers: 2,
    preview: '📷 3 фото',
    time: '',
    lastMessageId: '90',
    lastMessageSenderId: '5',
    lastMessageStatus: 'read',
    pinnedMessages: [{ id: '80', body: 'Важно', parentMessageId: null, attachmentCount: 0 }],
  });
});

test('names and kinds', () => {
  expect(read({ type: 'saved' })).toMatchObject({ kind: 'dm', saved: true, name: 'Избранное' });
  expect(read({ type: 'group' }).name).toBe('Без названия');
  expect(read({ type: 'bot', title: 'Другое', bot: { name: 'Помощник', username: 'help' } })).toMatchObject({
    name: 'Помощник',
    login: 'help',
    botUsername: 'help',
    botEnabled: true,
  });
  // Two separate ways to be official: by the id of the peer, and by the login, here with a leading
  // @ and capitals.
  expect(read({ peer: { id: 1 } }).official).toBe(true);
  expect(read({ login: '@TavoChat_help' }).official).toBe(true);
});

test('a deleted last message counts as none', () => {
  const lastMessage = { id: 9, body: 'Привет', createdAt: '2025-01-01T00:00:00Z', deleted_at: 'x' };
  expect(read({ lastMessage })).toMatchObject({ preview: '', time: '', lastMessageId: undefined });
});

// The second case shows that a bot outranks from: 'me', and the third that an error outranks a
// read mark.
test('the author and the status of the last message', () => {
  const last = (lastMessage: object) => {
    const { lastMessageFrom, lastMessageStatus } = read({ lastMessage });
    return [lastMessageFrom, lastMessageStatus];
  };
  expect(last({ from: 'me', status: 'queued' })).toEqual(['me', 'pending']);
  expect(last({ from: 'me', bot: { id: 3 } })).toEqual(['them', 'sent']);
  expect(last({ mine: true, error: 'x', readAt: 'x' })).toEqual(['me', 'failed']);
  expect(last({})).toEqual([undefined, 'sent']);
});

test('membership is unknown unless the service names it', () => {
  expect([read({}).isMember, read({ isMember: null }).isMember, read({ is_member: 1 }).isMember]).toEqual([
    undefined,
    false,
    true,
  ]);
});

// An empty member record still takes one of the four places and gets '?', so the fifth member is
// cut off.
test('only four members, each with initials', () => {
  const { members } = read({ type: 'group', members: [{ login: 'a b' }, {}, { id: 3 }, { id: 4 }, { id: 5 }] });
  expect(members?.map(({ initials }) => initials)).toEqual(['AB', '?', '?', '?']);
});

test('a malformed field does not affect the others', () => {
  expect(transformChat(null)).toBeNull();
  expect(transformChat({ type: 'dm' })).toBeNull();
  // An object whose toString is not a function makes String() throw, so it shows that a reader
  // checks a value before turning it into text.
  const odd = { toString: 1 };
  const chat = read({
    title: 'Группа',
    type: 'group',
    peer: 'x',
    members: [{ id: odd }],
    lastMessage: { status: odd, attachmentKind: 'photo', attachmentCount: odd },
    draft: { text: '' },
    pinnedMessages: [null, 3],
    lastSeenAt: {},
    description: { toString: null },
    statuses: [{ statuses: [[[[['deep']]]]] }, { toString: 1 }],
  });
  // The photo label loses its number because the count is unreadable. The draft is dropped for
  // being a record instead of a text, and null and 3 are no pins.
  expect(chat).toMatchObject({
    name: 'Группа',
    preview: '📷 Фото',
    pinnedMessages: [],
    draft: undefined,
    statuses: [],
  });
});
