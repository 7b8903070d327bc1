/*
 * Runs createChatHistory against the real chat store, with only the service's message pages and
 * the local cache mocked. A test puts chat 7 or a list of chats into the store, sets the next
 * answer, calls load, selectTopic, shorten or close, and then compares the ids left in the store.
 * Since load returns at once, a test that needs the outcome awaits waitForLatest first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getMessages } from '../../core/api/message-pages';
import { cacheLoadMessages } from '../../core/cache/chat-cache';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { createChatHistory } from './chat-history';

vi.mock('../../core/api/message-pages', () => ({ getMessages: vi.fn(), invalidateMessagesCache: vi.fn() }));
vi.mock('../../core/cache/chat-cache', () => ({ cacheLoadMessages: vi.fn(async () => []) }));

/**
 * Both ends are included: messages(1, 3) has the ids 1, 2 and 3. The time is the id in seconds, so
 * order by time and order by id agree.
 */
const messages = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index): Message => {
    const id = String(from + index);
    return { id, from: 'them', kind: 'text', text: id, time: '', rawTime: new Date(Number(id) * 1000).toISOString() };
  });
/**
 * The cursor is the page's oldest id, as in answer(151, 200) with '151'. A page from 1 has null,
 * which means that nothing older exists.
 */
const answer = (from: number, to: number) =>
  vi
    .mocked(getMessages)
    .mockResolvedValue({ messages: messages(from, to), prevCursor: from > 1 ? String(from) : null });
/**
 * Replaces the whole list of chats, so nothing from an earlier test stays in the store.
 */
const putChat = (fields: Partial<Chat>) =>
  useChatStore.setState({ chats: [{ id: '7', kind: 'dm', name: 'Анна', unread: 0, ...fields } as Chat] });
const ids = () => findChat('7')?.messages?.map(({ id }) => id) ?? [];

// Clearing the mocks forgets their calls but not the answers set with mockResolvedValue. The empty
// cache is therefore put back by hand; otherwise the cached messages of the first test would reach
// later ones.
beforeEach(() => {
  vi.clearAllMocks();
  vi.mocked(cacheLoadMessages).mockResolvedValue([]);
});

test('cached messages are shown until the service answers, and stay when it does not answer', async () => {
  putChat({});
  vi.mocked(cacheLoadMessages).mockResolvedValue(messages(1, 3));
  vi.mocked(getMessages).mockRejectedValue(new Error('No network'));
  const history = createChatHistory('7');
  expect(history.state.getState()).toMatchObject({ isLoading: true, historyReady: false });
  history.load();
  await history.waitForLatest();
  expect(ids()).toEqual(['1', '2', '3']);
  expect(history.state.getState()).toMatchObject({ isLoading: false, historyReady: true });
});

test('a chat without messages counts as empty only after the service has confirmed it', async () => {
  putChat({});
  const history = createChatHistory('7');
  vi.mocked(getMessages).mockRejectedValue(new Error('No network'));
  history.load();
  await history.waitForLatest();
  // The failed load ends the wait, so historyReady is true. With no messages and no answer,
  // isKnown is still false, and this keeps isLoading on instead of showing an empty chat.
  expect(history.state.getState()).toMatchObject({ historyReady: true, isLoading: true });
  vi.mocked(getMessages).mockResolvedValue({ messages: [], prevCursor: null });
  history.load({ isRefresh: true });
  await history.waitForLatest();
  expect(history.state.getState()).toMatchObject({ isKnown: true, isLoading: false });
});

test('old messages on screen stay when the newest ones are read again after a break', async () => {
  putChat({ messages: messages(1, 50) });
  const history = createChatHistory('7');
  answer(1, 50);
  history.load();
  await history.waitForLatest();
  // The messages 51 to 150 are missing between the list and this page. A refresh allows such a
  // gap, so 50 old and 50 new messages remain, in two stretches that begin at 1 and 151.
  answer(151, 200);
  history.load({ isRefresh: true });
  await history.waitForLatest();
  expect([ids()[0], ids().length]).toEqual(['1', 100]);
  expect(history.pages.state.getState().stretches.map(({ oldestId }) => oldestId)).toEqual(['1', '151']);

  // The next visit would not know of the gap, so only the part after it is kept.
  history.close();
  expect([ids()[0], ids().length]).toEqual(['151', 50]);
});

test.each(['all topics', 'another visit'])('a look at two topics leaves no gaps for %s', async (next) => {
  // Keeps only ids that divide by four, so a topic's list has holes where messages of other topics
  // would be. Topic 3 begins at 60 and topic 4 at 4, both far before 151, where the full list
  // begins.
  const ofTopic = (from: number, topicId: string) =>
    messages(from, 200).flatMap((message) => (Number(message.id) % 4 ? [] : { ...message, topicId }));
  putChat({ kind: 'group', messages: messages(151, 200) });
  const history = createChatHistory('7');
  answer(151, 200);
  history.load();
  await history.waitForLatest();
  for (const [topicId, from] of [
    ['3', 60],
    ['4', 4],
  ] as const) {
    vi.mocked(getMessages).mockResolvedValue({ messages: ofTopic(from, topicId), prevCursor: null });
    history.selectTopic(topicId);
    await history.waitForLatest();
    expect(ids()[0]).toBe(String(from));
  }

  // The ids are compared right after the call, before a load could change them. What is checked is
  // thus the work of leaveList alone: it remembers 151 as the start of the complete part and
  // forgets what is older.
  vi.mocked(getMessages).mockRejectedValue(new Error('No network'));
  if (next === 'all topics') history.selectTopic(null);
  else history.close();
  expect(ids()).toEqual(messages(151, 200).map(({ id }) => id));
});

// Shortening keeps the range that covers both the given page and the newest 160 messages. Of 600
// messages, the latter begin at 441. A page from 551 lies inside that range, while one from 401
// extends it to 401.
test.each([
  ['the newest 160 messages', 551, 441],
  ['also those of a newest page that came late', 401, 401],
])('a list that has become too long keeps %s', async (_case, pageStart, firstKept) => {
  putChat({});
  const history = createChatHistory('7');
  answer(1, 50);
  history.load();
  await history.waitForLatest();
  expect(history.isTooLong()).toBe(false);
  // Adds 550 messages to the 50 loaded ones. The 600 exceed the limit of 500, which counts only
  // while no topic is selected.
  useChatStore.getState().mergeMessages('7', messages(51, 600));
  expect(history.isTooLong()).toBe(true);
  history.shorten({ messages: messages(pageStart, pageStart + 49), prevCursor: 'before' });
  expect([ids()[0], ids().at(-1)]).toEqual([String(firstKept), '600']);
  expect(history.pages.state.getState().stretches).toEqual([
    { oldestId: String(pageStart), newestId: null, cursor: 'before' },
  ]);
});

// No page is loaded here, so the cut comes from the trimming in close: of 300 messages, the last
// 160 begin at 141.
test('a chat that is left keeps its newest 160 messages', () => {
  putChat({ messages: messages(1, 300) });
  createChatHistory('7').close();
  expect([ids()[0], ids().length]).toEqual(['141', 160]);
});

test('chats that were left long ago free their messages, but keep unsent ones', () => {
  vi.useFakeTimers();
  const unsent: Message = { ...(messages(9, 9)[0] as Message), id: 'pending-1', from: 'me', pending: true };
  const ofChat = (id: number) => (id === 2 ? [unsent] : messages(id, id));
  // Each chat has one message whose id and text equal the chat's id, except chat 2, which has only
  // an unsent one. The chats are left in this order, so chat 1 is among the oldest visits and chat
  // 19 is the last.
  const chats = Array.from({ length: 20 }, (_, id) => ({ id: String(id), messages: ofChat(id), preview: '' }) as Chat);
  useChatStore.setState({ chats });
  for (const { id } of chats) createChatHistory(id).close();
  vi.runAllTimers();
  vi.useRealTimers();
  // The preview was empty before, so the text must have been taken from the message before that
  // was freed.
  expect(findChat('1')).toMatchObject({ preview: '1' });
  expect(findChat('1')?.messages).toBeUndefined();
  expect(findChat('2')?.messages).toEqual([unsent]);
  expect(findChat('19')?.messages).toHaveLength(1);
});

test('a secret chat is read again at each visit, but keeps its unsent messages', async () => {
  const unsent: Message = { ...(messages(9, 9)[0] as Message), id: 'pending-1', from: 'me', pending: true };
  putChat({ kind: 'secret', messages: [...messages(1, 2), unsent] });
  answer(1, 3);
  const history = createChatHistory('7');
  history.load();
  // Checked before the page arrives: load drops the readable messages synchronously and keeps the
  // local one, which later stands after the new page.
  expect(ids()).toEqual(['pending-1']);
  await history.waitForLatest();
  expect(ids()).toEqual(['1', '2', '3', 'pending-1']);
  expect(cacheLoadMessages).not.toHaveBeenCalled();
});

test('a chat that does not exist on the service yet asks for nothing', () => {
  useChatStore.setState({ chats: [{ id: 'peer:5', kind: 'dm' } as Chat] });
  const history = createChatHistory('peer:5');
  history.load();
  // The id is not numeric, so the state starts as ready and load returns early. For a placeholder
  // id, peerHasWritten starts as false instead of the unknown null.
  expect(history.state.getState()).toMatchObject({ historyReady: true, isLoading: false, peerHasWritten: false });
  expect(getMessages).not.toHaveBeenCalled();
});
