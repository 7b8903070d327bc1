/*
 * These tests drive the real chat store through its actions and read the resulting state back, so
 * merging, ordering and the protection of recent changes are checked together. The store lives for
 * the whole run, and a hook puts two fresh chats and a fake clock in place before each test. Small
 * builders make messages whose times follow from their ids, so that an expected list of ids also
 * shows the expected order. Where a test plays a late answer, the order of its calls is the point:
 * the change comes first, the outdated page or list after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { moment } from '../moment';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { transformChat } from '../records/transform-chat';
import { setMuted, setPinned } from './chat-changes';
import { chatChanges, setChatCacheSaver, settleUnreadMark, useChatStore, withChangesSince } from './chat-store';
import { REMOVED } from './record-changes';
import { onMessagesRemoved } from './removal-news';

const START = Date.parse('2025-01-01T00:00:00Z');
/**
 * A snapshot taken once, used for its actions. Each change makes a new state object, so
 * `store.chats` would stay as it was here; the helpers below call `getState()` again to see the
 * current chats.
 */
const store = useChatStore.getState();

/**
 * Message 5 gets a time five seconds after `START`. An id such as "pending-1" gives NaN, which
 * falls back to `START` itself. The given fields come last and can override any of this.
 */
const message = (id: number | string, fields: Partial<Message> = {}): Message => {
  const rawTime = new Date(START + Number(id) * 1000 || START).toISOString();
  return { id: String(id), from: 'them', kind: 'text', text: `Текст ${id}`, time: '10:00', rawTime, ...fields };
};
const messages = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => message(from + index));
/**
 * The id is set after the transformation, so that ids such as "peer:5" reach the record as they
 * stand.
 */
const chat = (id: string | number, fields: Partial<Chat> = {}): Chat => ({
  ...(transformChat({ id: '0', type: 'dm', title: 'Чат' }) as Chat),
  id: String(id),
  ...fields,
});

const chatIds = () => useChatStore.getState().chats.map(({ id }) => id);
const find = (id = '1') => useChatStore.getState().chats.find((entry) => entry.id === id) as Chat;
const ids = () => find().messages?.map(({ id }) => id);
const range = (from: number, to: number) => messages(from, to).map(({ id }) => id);

// The order matters. `setChats` keeps loaded messages of chats it knows and also the open chat, so
// the list is emptied directly and the open chat is closed before the two fresh chats go in.
beforeEach(() => {
  vi.useFakeTimers({ now: START });
  useChatStore.setState({ chats: [] });
  store.setActiveChatId(null);
  store.setChats([chat(1), chat(2)]);
});
afterEach(() => vi.useRealTimers());

/**
 * Without a `rawTime`, such a message has the time `START`, one second before message 1. Its place
 * near the end of a list therefore cannot come from the clock.
 */
const pending = (id: string, fields: Partial<Message> = {}) =>
  message(id, { from: 'me', pending: true, status: 'pending', ...fields });

// Message 120 lies within the period of the page but is not in it, so it goes. With `hasOlder`
// true, 90 to 100 lie before the page and stay. With false, the page begins where the chat begins,
// so they go too. The unsent message is unknown to the service and survives both.
test('the newest page replaces the messages of the same time', () => {
  store.setMessages('1', [...messages(90, 150), pending('pending-1')]);
  const page = messages(101, 150).filter(({ id }) => id !== '120');
  store.replaceLatestMessages('1', page, true);
  expect(ids()).toEqual([...range(90, 119), ...range(121, 150), 'pending-1']);
  store.replaceLatestMessages('1', page, false);
  expect(ids()).toEqual([...range(101, 119), ...range(121, 150), 'pending-1']);
});

test('a failed message stays after the message it was written after, whatever the clock says', () => {
  const failed = (rawTime: string) =>
    pending('pending-1', { failed: true, pending: false, writtenAfterId: '3', rawTime });
  for (const rawTime of ['2001-01-01T00:00:00.000Z', '2099-01-01T00:00:00.000Z']) {
    // Chat 1 is not open, so the empty list drops it with its messages. Otherwise the second round
    // would start with those of the first.
    store.setChats([]);
    store.setChats([chat(1)]);
    store.setMessages('1', messages(1, 3));
    store.addMessage('1', failed(rawTime));
    store.addMessage('1', message(4));
    store.setMessages('1', messages(2, 6));
    expect(ids()).toEqual(['1', '2', '3', 'pending-1', '4', '5', '6']);
  }
  // While it is being sent, the message stays at the end, even after 7 arrives. Once it has
  // failed, `writtenAfterId` counts again and puts it between 6 and 7.
  store.addMessage('1', pending('pending-2', { writtenAfterId: '6' }));
  store.addMessage('1', message(7));
  expect(ids()?.at(-1)).toBe('pending-2');
  store.patchMessage('1', 'pending-2', { failed: true, pending: false });
  expect(ids()?.slice(-3)).toEqual(['6', 'pending-2', '7']);
});

// All six messages name message 1 as the one before them, so `writtenAfterId` alone cannot order
// them. The service's copies carry the first id on as `clientId`, which still ties them to the
// unsent ones: 3 was written before the second and third, 4 after them.
test('own messages stay in the order of writing, whichever of them arrive', () => {
  store.setMessages('1', [message(1)]);
  const ownIds = Array.from({ length: 6 }, (_, index) => `pending-${START + index}-x`);
  for (const id of ownIds) store.addMessage('1', pending(id, { writtenAfterId: '1' }));
  const fail = (id = '') => store.patchMessage('1', id, { pending: false, failed: true });
  const arrive = (clientId = '', id = 0) => store.replaceMessage('1', clientId, message(id, { from: 'me', clientId }));
  // The later messages fail before the first one arrives, and another person writes in between.
  fail(ownIds[1]);
  fail(ownIds[2]);
  expect(ids()).toEqual(['1', ...ownIds]);
  store.addMessage('1', message(2));
  arrive(ownIds[0], 3);
  arrive(ownIds[3], 4);
  fail(ownIds[4]);
  fail(ownIds[5]);
  expect(ids()).toEqual(['1', '2', '3', ownIds[1], ownIds[2], '4', ownIds[4], ownIds[5]]);
  // A new page loads the messages one by one, from the service and from the device.
  const shown = find().messages ?? [];
  // The empty list unloads the messages. Adding them again from the last to the first shows that
  // their order does not depend on the order of arrival.
  store.setMessages('1', []);
  for (const known of shown.toReversed()) store.addMessage('1', known);
  expect(ids()).toEqual(shown.map(({ id }) => id));
});

// Between 50 and 451 there may be messages that nobody has loaded, so 1 to 50 go. The page from
// 501 on shares no message with the loaded ones either, but no id fits between 500 and 501, so 451
// to 500 stay.
test('older messages stay only if none can be missing before the page', () => {
  store.setMessages('1', messages(1, 50));
  store.addMessage('1', message(500));
  store.replaceLatestMessages('1', messages(451, 500), true);
  expect(ids()).toEqual(range(451, 500));
  store.replaceLatestMessages('1', messages(501, 550), true);
  expect(ids()).toEqual(range(451, 550));
  // The gap is allowed if the caller will fill it later.
  store.replaceLatestMessages('1', messages(701, 750), true, { allowsGap: true });
  expect(ids()).toEqual([...range(451, 550), ...range(701, 750)]);
});

// `newestKnownId` is the newest message known at the time of the request. With "10", the page can
// say nothing about 11, which stays, while 10 is missing from it and goes. With "11", its absence
// means that 11 was deleted, and 9 becomes the last message.
test('a message that was deleted during the request goes, a message that arrived during the request stays', () => {
  store.setMessages('1', messages(1, 10));
  store.addMessage('1', message(11));
  store.replaceLatestMessages('1', messages(1, 9), false, { newestKnownId: '10' });
  expect(ids()).toEqual([...range(1, 9), '11']);
  store.replaceLatestMessages('1', messages(1, 9), false, { newestKnownId: '11' });
  expect(find()).toMatchObject({ lastMessageId: '9', preview: '' });
});

// The first page lacks 45 between its neighbours, so 45 is reported. The second one starts at 60
// and only unloads 1 to 50 because of the gap, which must stay silent: listeners would take it for
// a deletion. The third is complete and lacks 60 and 62. The unsent message is never reported.
test('a page tells of messages that were deleted unheard, and not of those that are only unloaded', () => {
  const removed: unknown[] = [];
  const stop = onMessagesRemoved(({ messageIds }) => removed.push(messageIds));
  store.setMessages('1', [...messages(1, 50), pending('pending-1')]);
  store.replaceLatestMessages('1', [...messages(41, 44), ...messages(46, 50)], true);
  store.replaceLatestMessages('1', messages(60, 62), true);
  expect(ids()).toEqual([...range(60, 62), 'pending-1']);
  store.replaceLatestMessages('1', messages(61, 61), false, { newestKnownId: '62' });
  stop();
  expect(removed).toEqual([['45'], ['60', '62']]);
});

// The copies are merged by field. The text follows the newest `editedAt`, so second 20 wins over
// none and over 10 but loses to 30. The views still come from the later page, even though its text
// is refused.
test('a page that was read before an edit does not bring the old text back', () => {
  const at = (second: number) => new Date(START + second * 1000).toISOString();
  const edited = message(2, { text: 'Новое', editedAt: at(20) });
  store.setMessages('1', [message(1), edited]);
  store.replaceLatestMessages('1', [message(1), message(2, { views: 3 })], false);
  store.mergeMessages('1', [message(2, { text: 'Среднее', editedAt: at(10), views: 4 })]);
  expect(find().messages?.[1]).toMatchObject({ text: 'Новое', editedAt: at(20), views: 4 });
  store.mergeMessages('1', [message(2, { text: 'Новейшее', editedAt: at(30) })]);
  expect(find().messages?.[1]?.text).toBe('Новейшее');
});

// The page of comments is complete, so comment 7 goes and 12 comes, while posts stay. The page of
// topic "a" then removes 8 but neither 9 of topic "b" nor comment 12. The last message is 9,
// because a comment does not count as the last one of the chat.
test('a page of comments or of one topic does not affect other messages', () => {
  const comment = message(7, { parentMessageId: '3' });
  store.setMessages('1', [...messages(1, 6), comment, message(8, { topicId: 'a' }), message(9, { topicId: 'b' })]);
  store.replaceThreadMessages('1', '3', [message(12, { parentMessageId: '3' })]);
  expect(ids()).toEqual([...range(1, 6), '8', '9', '12']);
  store.replaceLatestMessages('1', [message(5, { topicId: 'a' })], false, { topicId: 'a', newestKnownId: '12' });
  expect(ids()).toEqual([...range(1, 6), '9', '12']);
  expect(find().lastMessageId).toBe('9');
});

// Message 20 is loaded already and is skipped. The time "soon" cannot be parsed, yet 11 must still
// land between 10 and 12.
test('older pages are sorted in, each message once', () => {
  store.setMessages('1', messages(20, 25));
  store.prependMessages('1', [message(12), message(20), message(11, { rawTime: 'soon' }), message(10)]);
  expect(ids()).toEqual([...range(10, 12), ...range(20, 25)]);
});

// The service's copy can come twice, as a new message and as the answer to sending. The first
// finds the shown message by `clientId`. By the second, no message has the id "pending-1" any
// more, and the copy must update 6 instead of adding it again.
test("the copy from the service replaces the message that the sender's device has shown", () => {
  store.addMessage('1', pending('pending-1'));
  store.addMessage('1', message(5));
  expect(ids()).toEqual(['5', 'pending-1']);
  const sent = message(6, { from: 'me', clientId: 'pending-1', status: 'sent' });
  store.addMessage('1', sent);
  store.replaceMessage('1', 'pending-1', { ...sent, status: 'delivered' });
  expect(ids()).toEqual(['5', '6']);
  expect(find()).toMatchObject({ lastMessageId: '6', lastMessageStatus: 'delivered', lastMessageFrom: 'me' });
  expect(find().messages?.[1]).toMatchObject({ status: 'delivered' });
});

test('the status of an own message never goes back', () => {
  const own = (id: number, status: Message['status']) => message(id, { from: 'me', status });
  store.setMessages('1', [own(1, 'read'), own(2, 'pending')]);
  store.mergeMessages('1', [own(1, 'sent'), own(2, 'failed')]);
  expect(find().messages?.map(({ status }) => status)).toEqual(['read', 'failed']);
});

// The mark includes its own message: 150 becomes read, 151 does not. The row of the chat shows the
// status of 151 and so stays "sent" until the mark reaches it.
test('messages that the other person has read', () => {
  const own = (id: number) => message(id, { from: 'me', status: 'sent' });
  store.setMessages('1', [own(140), own(150), own(151)]);
  store.markPeerRead('1', '150', '7');
  expect(find().messages?.map(({ status }) => status)).toEqual(['read', 'read', 'sent']);
  expect(find().lastMessageStatus).toBe('sent');
  store.upsertChat({ ...find(), lastMessageId: '150', lastMessageStatus: 'sent', messages: [] });
  store.markPeerRead('1', '151', '7');
  expect(find().lastMessageStatus).toBe('read');
  store.upsertChat({ ...find(), lastMessageSupersedesId: '151', lastMessageStatus: 'sent' });
  expect(find().lastMessageStatus).toBe('read');
  // An id that is not a number and a mark below all loaded messages must not even produce a new
  // state object, or every subscriber would be told of a change that is none.
  const before = useChatStore.getState();
  store.markPeerRead('1', 'x', '7');
  store.markPeerRead('1', 20, '7');
  expect(useChatStore.getState()).toBe(before);
});

// Comment 2 has a lower id than the read post 3, but it stands in the thread of post 1, so the
// mark does not cover it.
test('whoever reads a newer post has not read the comments before it', () => {
  const own = { from: 'me', status: 'sent' } as const;
  store.setMessages('1', [message(1, own), message(2, { ...own, parentMessageId: '1' }), message(3, own)]);
  store.markPeerRead('1', '3', '7');
  expect(find().messages?.map(({ status }) => status)).toEqual(['read', 'sent', 'read']);
});

// A muted chat also moves to the top but stays in the archive. Message 2 is older than the last
// message 3, and 9 is a comment, so neither moves chat 2 or changes its last message.
test('a new message brings its chat to the top and out of the archive', () => {
  store.upsertChat({ ...find('2'), archived: true });
  store.addMessage('2', message(3));
  expect([chatIds(), find('2').archived]).toEqual([['2', '1'], false]);
  store.upsertChat({ ...find('1'), archived: true, muted: true });
  store.addMessage('1', message(4, { caption: 'Подпись', text: '' }));
  expect([chatIds(), find('1').archived, find('1').preview]).toEqual([['1', '2'], true, 'Подпись']);
  store.addMessage('2', message(2));
  store.addMessage('2', message(9, { parentMessageId: '2' }));
  expect([chatIds(), find('2').lastMessageId]).toEqual([['1', '2'], '3']);
});

// Message 5 is not loaded, and adding it after 2 would hide that 3 and 4 are missing. Message 9 is
// not loaded either, but it is the last one of the chat, so its new text must reach the preview.
test('an edited message that is not loaded is not added', () => {
  store.upsertChat({ ...find(), lastMessageId: '9', preview: 'Было' });
  store.setMessages('1', messages(1, 2));
  store.replaceMessage('1', '5', message(5));
  store.replaceMessage('1', '9', message(9, { text: 'Стало' }));
  expect([ids(), find().preview]).toEqual([['1', '2'], 'Стало']);
});

test('removing the last message shows the one before it', () => {
  store.setMessages('1', messages(1, 3));
  store.upsertChat({ ...find(), pinnedMessages: [{ id: '3' } as never] });
  store.removeMessage('1', '3');
  expect(find()).toMatchObject({ lastMessageId: '2', pinnedMessages: [] });
  // A count of 0 is raised to 1, so the newest message stays.
  store.trimMessages('1', 0);
  expect(ids()).toEqual(['2']);
  store.upsertChat({ ...find(), pinnedMessages: [{ id: '2' } as never] });
  store.clearMessages('1');
  expect(find()).toMatchObject({ messages: [], pinnedMessages: [], preview: '', time: '' });
});

// The moment must be taken before the clearing, as a request would do it. Clearing notes the
// removal of 4 and 5, so an older answer keeps just 6. A list that still ends with 5 loses its
// text; one that ends with 6 tells of a newer message and keeps it.
test('answers that were requested before a chat was cleared do not bring its texts back', () => {
  const listed = (id: string) => [chat(1, { lastMessageId: id, preview: `Текст ${id}`, time: '10:00' })];
  store.setChats(listed('5'));
  store.setMessages('1', messages(4, 5));
  const askedAt = moment();
  store.clearMessages('1');
  expect(withChangesSince(askedAt, messages(4, 6))).toMatchObject([{ id: '6' }]);
  store.setChats(listed('5'), askedAt);
  expect(find()).toMatchObject({ preview: '', time: '' });
  store.setChats(listed('6'), askedAt);
  expect(find()).toMatchObject({ preview: 'Текст 6', time: '10:00' });
});

test('an unsent message stays when the history is cleared', () => {
  store.setMessages('1', messages(4, 5));
  store.addMessage('1', pending('pending-1', { pending: false, failed: true }));
  store.addMessage('1', message(6));
  store.clearMessages('1');
  expect(find()).toMatchObject({ messages: [{ id: 'pending-1' }], lastMessageId: 'pending-1' });
});

test('a list from the service keeps the fields that only this device knows', () => {
  store.setChats([chat('peer:5'), chat(1), chat('saved:pending'), chat(2), chat(3)]);
  store.setActiveChatId('2');
  store.setMessages('1', messages(204, 205));
  // Chats 1 and 4 are listed. Chat 2 stays because it is open, the two placeholders because the
  // service does not know them, and 3 goes. Of the two records of chat 1, the first counts, and
  // its last message 200 is older than the loaded 205.
  store.setChats([chat(1, { lastMessageId: '200', preview: 'Старое' }), chat(1), chat(4)]);
  expect(chatIds()).toEqual(['peer:5', 'saved:pending', '2', '1', '4']);
  expect(find()).toMatchObject({ lastMessageId: '205', preview: '' });
  // An empty list is what a sign-out sets, so now the open chat goes as well.
  store.setChats([]);
  expect(chatIds()).toEqual(['peer:5', 'saved:pending']);
});

// Times decide here, as an unsent id cannot be compared with a number. The message of 00:05
// outlasts the list of 00:04 and yields to that of 00:06. The second unsent one, of 00:05:30,
// comes too late to take the row back.
test('an unsent message stays the last one of its chat until a newer one comes', () => {
  store.addMessage('1', pending('pending-1', { pending: false, failed: true, rawTime: '2025-01-01T00:05:00.000Z' }));
  const listed = (lastMessageId: string, lastMessageAt: string) =>
    store.setChats([chat(1, { lastMessageId, lastMessageAt, preview: 'С сервера' }), chat(2)]);
  listed('200', '2025-01-01T00:04:00.000Z');
  expect(find()).toMatchObject({ lastMessageId: 'pending-1', preview: 'Текст pending-1' });
  listed('201', '2025-01-01T00:06:00.000Z');
  store.addMessage('1', pending('pending-2', { pending: false, failed: true, rawTime: '2025-01-01T00:05:30.000Z' }));
  expect(find()).toMatchObject({ lastMessageId: '201', preview: 'С сервера' });
});

// The chat ends with message 3. An unsent message written after 3 becomes the last one, but one
// written after 2 does not. In that case the row also keeps its status "read", although the loaded
// copy of 3 says "sent".
test.each([
  ['3', 'pending-1', 'pending'],
  ['2', '3', 'read'],
])(
  'an unsent message from the cache that was written after %s leaves %s as the last, %s',
  (writtenAfterId, ...last) => {
    store.setChats([chat(1, { lastMessageId: '3', lastMessageStatus: 'read', preview: 'С сервера' })]);
    const sent = message(3, { from: 'me', status: 'sent' });
    store.setMessages('1', [sent, pending('pending-1', { pending: false, failed: true, writtenAfterId })]);
    expect([find().lastMessageId, find().lastMessageStatus]).toEqual(last);
  },
);

test('older records do not undo a pin for half a minute', () => {
  const saver = vi.fn();
  setChatCacheSaver(saver);
  store.pinChat('1');
  expect(saver).toHaveBeenCalledWith(useChatStore.getState().chats);
  vi.advanceTimersByTime(10_000);
  store.setChats([chat(1), chat(2)]);
  expect(find().pinned).toBe(true);
  // This makes 31 seconds since the pin, so the list of the service counts again.
  vi.advanceTimersByTime(21_000);
  store.setChats([chat(1), chat(2)]);
  expect(find()).toMatchObject({ pinned: false, pinnedAt: null });
  store.archiveChat('1');
  // This record shows that the service has the archive move. From then on a differing record is
  // news and counts at once, without waiting for the half minute.
  store.upsertChat(chat(1, { archived: true }));
  store.upsertChat(chat(1, { archived: false }));
  expect(find().archived).toBe(false);
  // The saver is held by the store's module and would otherwise be called in later tests too.
  setChatCacheSaver(null);
});

// The clock stands still here, so the archive move is still recent when the last record arrives.
// It must not be laid over that record, since the chat has been brought back in the meantime.
test('a chat that an answer has brought back from the archive stays out of it, whatever comes next', () => {
  store.addMessage('1', pending('pending-1'));
  store.archiveChat('1');
  store.addMessage('1', message(201));
  store.unarchiveChat('1');
  // The own message has reached the service after the answer.
  store.upsertChat(chat(1, { lastMessageId: '202' }));
  expect(find().archived).toBe(false);
});

// The list without chat 1 arrives while the change is under way. Neither a confirmation nor the
// undoing of a refused change or deletion may put the chat back, since showing a chat that is not
// in the list adds it on top.
test.each([
  ['pinned', setPinned(true), true],
  ['muted', setMuted(true), false],
  ['deleted', REMOVED, false],
])('a chat that was gone from the service before it could be %s stays away', async (_case, change, isAccepted) => {
  // The request is settled by hand, after the list has come. The refusal is wrapped so that both
  // outcomes can be called without arguments.
  let answer = () => {};
  const send = () =>
    new Promise<void>((accept, refuse) => (answer = isAccepted ? accept : () => refuse(new Error('Нет чата'))));
  const changed = chatChanges.make(['1'], change, send).catch(() => null);
  store.setChats([chat(2)]);
  answer();
  await changed;
  expect(chatIds()).toEqual(['2']);
});

// The counterpart of the test above: an open chat survives a list that lacks it, so its change
// under way must survive as well.
test('the open chat stays when it is changed while a list without it arrives', async () => {
  store.setActiveChatId('1');
  const changed = chatChanges.make(['1'], setMuted(true), async () => {});
  store.setChats([chat(2)]);
  await changed;
  expect([chatIds(), find().muted]).toEqual([['1', '2'], true]);
});

// Until the service has answered, the mark holds without a time limit, here for ten minutes. After
// the answer, lists with 0 are ignored for 30 seconds, as they may have been requested earlier.
// Then a list with 1 leaves the mark in place, and one with 0 means that the chat was read
// elsewhere.
test('a chat marked unread stays unread until the user opens it, here or on another device', () => {
  vi.useFakeTimers();
  const list = (unread: number) => store.setChats([chat(1, { unread }), chat(2)]);
  const read = { unread: 0, manualUnread: undefined };
  store.markUnread('1');
  vi.advanceTimersByTime(600_000);
  list(0);
  expect(find()).toMatchObject({ unread: 1, manualUnread: true });
  store.markRead('1');
  list(0);
  expect(find()).toMatchObject(read);

  store.markUnread('1');
  settleUnreadMark('1');
  // This list was asked for before the mark.
  list(0);
  expect(find()).toMatchObject({ unread: 1, manualUnread: true });
  vi.advanceTimersByTime(30_000);
  list(1);
  expect(find()).toMatchObject({ unread: 1, manualUnread: true });
  list(0);
  expect(find()).toMatchObject(read);
  vi.useRealTimers();
});

// A public preview describes the chat as a visitor sees it, so its `isMember: false` says nothing
// about this user. `setChatMembership` does end the membership, and it clears the role with it.
test('a preview for visitors does not end a membership', () => {
  store.setChatMembership('1', true, { myRole: 'admin' });
  store.upsertChat(chat(1, { isMember: false, publicPreview: true }));
  expect(find()).toMatchObject({ isMember: true, publicPreview: false, myRole: 'admin' });
  store.setChatMembership('1', false);
  expect(find()).toMatchObject({ isMember: false, publicPreview: true, myRole: undefined });
});

test('a record without changes leaves every chat as it is', () => {
  // Each call builds new objects and arrays, so the store can recognize equal records by their
  // content alone, not by identity.
  const page = () => messages(1, 50).map((entry) => ({ ...entry, reactions: [], attachments: [{ kind: 'photo' }] }));
  store.setMessages('1', page());
  const before = useChatStore.getState();
  store.setMessages('1', page());
  store.mergeMessages('1', page().slice(10));
  store.replaceLatestMessages('1', page(), true);
  store.addMessage('1', page()[49] as Message);
  store.upsertChat(chat(2));
  store.setChats(before.chats.map((entry) => ({ ...entry, members: [], messages: undefined })));
  expect(useChatStore.getState()).toBe(before);

  // A change replaces the objects on its way, here chat 1 and message 7. All other messages and
  // chat 2 must remain the same objects, so that code comparing by identity sees no change in
  // them.
  const [first, second] = before.chats;
  store.patchMessage('1', '7', { views: 5 });
  const changed = find().messages?.filter((entry, index) => entry !== first?.messages?.[index]);
  expect([changed?.map(({ id }) => id), find('2') === second]).toEqual([['7'], true]);
});
