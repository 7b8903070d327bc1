/*
 * Checks the functions that pick, order, group and label the messages of a conversation. `message`
 * and `at` build the input, and most cases compare only ids, so a failure shows at once which
 * message is misplaced. The current time is passed in as `NOW`. Only the order of an album and a
 * text depends on the real clock, because the tested module notes the time when it is loaded.
 */
import { expect, test } from 'vitest';
import type { Message } from '../../core/records/message';
import {
  findUnreadSeparator,
  groupMessagesByDay,
  isSameRun,
  newMessages,
  nextChangeAt,
  type SenderChat,
  visibleMessages,
  withChannelSender,
} from './message-groups';

/**
 * Months count from 0, so this is 31 March 2025, ten minutes after local midnight. A message from
 * 23:59 already belongs to yesterday.
 */
const NOW = new Date(2025, 2, 31, 0, 10);

/**
 * An incoming text without `rawTime`, unless `fields` says otherwise. `fields` comes last in the
 * object, so it wins over the defaults.
 */
const message = (fields: Partial<Message>): Message => ({
  id: '1',
  from: 'them',
  kind: 'text',
  text: '',
  time: '',
  ...fields,
});
/**
 * Reads the parts as local time, so the expected days hold in any time zone in which the tests
 * run.
 */
const at = (...local: [number, number, number, number, number]) => new Date(...local).toISOString();

test('messages are grouped by local days, and repeated messages appear once', () => {
  const messages = [
    message({ id: '1', rawTime: at(2024, 11, 31, 23, 59) }),
    message({ id: '2', rawTime: at(2025, 0, 1, 0, 1) }),
    // In many places the clocks go forward in this night, so yesterday has 23 hours.
    message({ id: '3', rawTime: at(2025, 2, 30, 0, 0) }),
    message({ id: '3', rawTime: at(2025, 2, 30, 0, 0) }),
    message({ id: '4', rawTime: at(2025, 2, 30, 23, 59) }),
    message({ id: '5', rawTime: 'soon' }),
    message({ id: '6' }),
  ];
  const days = groupMessagesByDay(messages, NOW).map(({ label, messages: ofDay }) => [
    label,
    ofDay.map(({ id }) => id),
  ]);
  // 'soon' is not a date and '6' has no time, so both count as written at `NOW`. Yesterday must be
  // found by the calendar: where 30 March has 23 hours, 24 hours before `NOW` is 23:10 on 29
  // March.
  expect(days).toEqual([
    ['31 декабря 2024 г.', ['1']],
    ['1 января', ['2']],
    ['Вчера', ['3', '4']],
    ['Сегодня', ['5', '6']],
  ]);
});

test('comments, a topic and the chat each show their own messages', () => {
  const messages = [
    message({ id: '1' }),
    message({ id: '2', topicId: '7' }),
    message({ id: '3', parentMessageId: '1' }),
    message({ id: '4', expiresAt: at(2025, 2, 31, 0, 9) }),
    message({ id: '5', expiresAt: at(2025, 2, 31, 0, 12) }),
  ];
  const shown = (postId: string | null, topicId: string | null) =>
    visibleMessages(messages, { postId, topicId, pickedIds: null }, NOW).map(({ id }) => id);
  // '4' expired a minute before `NOW`, while '5' has two minutes left. The comment '3' shows only
  // under its post. In the third case the post decides alone and topic '7' is ignored, otherwise
  // the result would be empty.
  expect([shown(null, null), shown(null, '7'), shown('1', '7')]).toEqual([['1', '2', '5'], ['2'], ['3']]);
  // The past expiry of '4' and the missing ones are dropped, so 00:12 wins over the next midnight.
  expect(new Date(nextChangeAt(messages, NOW))).toEqual(new Date(2025, 2, 31, 0, 12));
  expect(new Date(nextChangeAt([], NOW))).toEqual(new Date(2025, 3, 1));
});

test('a text stays below the album that was sent before it, although the text arrives first', () => {
  // The time of writing is carried by the client id. Without `rawTime`, all these messages count
  // as being of the same day.
  const own = (id: string, writtenAt: number, fields: Partial<Message> = {}) =>
    message({ id, from: 'me', clientId: `pending-${writtenAt}-a`, ...fields });
  // Taken after the module was loaded, so times from here on count as written on this page. Times
  // based on `NOW` would count as 0 and move nothing.
  const start = Date.now();
  const album = { attachments: [{ kind: 'photo', url: '/a.webp' }] };
  const shown = (...messages: Message[]) =>
    visibleMessages(messages, { postId: null, topicId: null, pickedIds: null }, NOW).map(({ id }) => id);
  const text = own('8', start + 2);
  // The album is one millisecond older than the text, so it moves above it, but stops below '7',
  // which was not written here.
  expect(shown(message({ id: '7' }), text, own('pending-1', start + 1, album))).toEqual(['7', 'pending-1', '8']);
  expect(shown(text, own('9', start + 3), own('10', start + 1, album))).toEqual(['10', '8', '9']);
  // A message of somebody else directly above the album ends its way up, even though the text
  // further up was written later.
  expect(shown(text, message({ id: '9' }), own('10', start + 1, album))).toEqual(['8', '9', '10']);
  // The times 2 and 1 lie long before the page was opened, so the given order stays.
  expect(shown(own('8', 2), own('9', 1, album))).toEqual(['8', '9']);
  const [evening, night] = [at(2025, 2, 30, 23, 59), at(2025, 2, 31, 0, 1)].map((rawTime) => ({ rawTime }));
  // By the time of writing the album would move up, but the two messages lie on different sides of
  // midnight.
  expect(shown({ ...text, ...evening }, own('9', start + 1, { ...album, ...night }))).toEqual(['8', '9']);
});

test.each([
  ['one author', { authorId: '5' }, { authorId: '5' }, true],
  ['two authors', { authorId: '5' }, { authorId: '6' }, false],
  ['own messages, of which one is not sent yet', { from: 'me', authorId: '2' }, { from: 'me', pending: true }, true],
  ['a person and their channel', { from: 'me' }, { from: 'me', senderChannel: { id: '9' } }, false],
  ['a channel and somebody with its number', { senderChannel: { id: '9' } }, { authorId: '9' }, false],
  ['a line of the service', { authorId: '5' }, { authorId: '5', system: true }, false],
] as const)('%s', (_case, a, b, isRun) => {
  expect(isSameRun(message(a), message(b), 'group')).toBe(isRun);
  // Without a parent message these are all posts in a channel, so even the pairs that form a run
  // in a group must not form one here.
  expect(isSameRun(message(a), message(b), 'channel')).toBe(false);
});

test('posts, answers of bots and the owner’s comments appear under the name of their chat', () => {
  const authorOf = (fields: Partial<Message>, chat: Partial<SenderChat>, isThreadOpen = false) => {
    const shown = withChannelSender(message({ author: 'Вера', ...fields }), { ...CHAT, ...chat }, isThreadOpen);
    return [shown.author, shown.senderChannel?.name];
  };
  const CHAT: SenderChat = { id: '9', kind: 'channel', name: 'Город' };
  const comment = { from: 'me', parentMessageId: '3' } as const;
  expect(authorOf({}, {})).toEqual(['Город', undefined]);
  expect(authorOf({}, { kind: 'group' })).toEqual(['Вера', undefined]);
  expect(authorOf({}, { kind: 'bot' })).toEqual(['Город', undefined]);
  expect(authorOf({ from: 'me' }, { kind: 'bot' })).toEqual(['Вера', undefined]);
  // Only the owner's comment gets a `senderChannel`, made from the chat itself. An admin's comment
  // in the next case keeps the personal name.
  expect(authorOf(comment, { myRole: 'owner' }, true)).toEqual(['Город', 'Город']);
  expect(authorOf(comment, { myRole: 'admin' }, true)).toEqual(['Вера', undefined]);
  expect(authorOf({ senderChannel: { id: '7', name: 'Лес' } }, { kind: 'group' })).toEqual(['Лес', 'Лес']);
  // The sender has the id of this chat, so its old name 'Село' gives way to the current one. The
  // channel '7' above is another one and keeps its name.
  expect(authorOf({ senderChannel: { id: '9', name: 'Село' } }, {})).toEqual(['Город', 'Город']);
});

test('the unread messages begin after the last read message of others', () => {
  const messages = [
    message({ id: '9' }),
    message({ id: '10', from: 'me' }),
    message({ id: '11', parentMessageId: '5' }),
    message({ id: '12' }),
  ];
  // '10' is the user's own and '11' is a comment, so '12' is first. Ids must compare as numbers,
  // since as plain text '12' would come before '9'.
  expect(findUnreadSeparator({ unread: 2, lastReadMessageId: 9 }, messages)).toBe('12');
  expect(findUnreadSeparator({ unread: 0, lastReadMessageId: 9 }, messages)).toBeNull();
  expect(findUnreadSeparator({ unread: 2 }, messages)).toBeNull();
});

test('new messages are those after the last one that is left', () => {
  const [a, b, c] = [message({ id: '1' }), message({ id: '2' }), message({ id: '3' })];
  const sending = message({ id: 'pending-1', from: 'me' });
  const sent = message({ id: '4', from: 'me', clientId: 'pending-1' });
  expect(newMessages([a], [a, b, c])).toEqual([b, c]);
  expect(newMessages([b], [a, b])).toEqual([]);
  expect(newMessages([], [a, b])).toEqual([]);
  expect(newMessages([a], [b, c])).toEqual([]);
  // Losing the last message brings nothing new: the search finds `a` and nothing follows it.
  expect(newMessages([a, b], [a])).toEqual([]);
  expect(newMessages([a, b], [a, c])).toEqual([c]);
  // `sent` has the client id that `sending` had as its id, so it counts as known and only `c` is
  // new.
  expect(newMessages([a, sending], [a, sent, c])).toEqual([c]);
});
