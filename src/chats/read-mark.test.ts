/*
 * Checks that read and unread marks reach the service despite lost connections, closed pages and
 * late answers, and that outdated ones are given up. Requests are mocked and local storage is a
 * map, so a test can fail a request, let fake time pass and then look at what is kept. `told()`
 * plays the next page start on the same map, while `isNow()` sets what the service knows by then.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '../core/api/api-errors';
import { getChatAsCounted } from '../core/api/chats-api';
import { socketApiRequest } from '../core/api/socket-request';
import { emitAppEvent } from '../core/events';
import type { User } from '../core/records/user';
import type { Chat } from '../core/records/chat';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { markChatRead, markChatUnread, sendKeptReadMarks } from './read-mark';

/**
 * `vi.mock` calls are moved above the imports, so what their factories use must be hoisted too.
 * `beforeEach` does not empty this map: a mark that one test leaves behind is there for the next.
 */
const stored = vi.hoisted(() => new Map<string, string>());
vi.mock('../core/api/sender');
vi.mock('../core/api/socket-request');
vi.mock('../core/api/chats-api', async (load) => ({ ...(await load<object>()), getChatAsCounted: vi.fn() }));
/**
 * Disconnected by default, so a mark as unread is stored before its first attempt.
 */
const isSocketConnected = vi.hoisted(() => vi.fn(() => false));
vi.mock('../core/connection/socket', () => ({ isSocketConnected }));
vi.mock('../platform/browser/local-storage', () => ({
  localKeys: (start: string) => [...stored.keys()].filter((key) => key.startsWith(start)),
  readLocalJson: () => null,
  readLocalValue: (key: string) => stored.get(key) ?? null,
  storeLocalValue: (key: string, value: string | null) =>
    value === null ? stored.delete(key) : stored.set(key, value),
}));

const request = vi.mocked(socketApiRequest);
/** The chat as the service has it by now. */
const isNow = (chat: Partial<Chat>) =>
  vi.mocked(getChatAsCounted).mockResolvedValue({ id: '7', unread: 0, ...chat } as Chat);
/**
 * Has no status, unlike an `ApiError`: the tests expect it to be retried, whereas a 404 drops the
 * mark.
 */
const LOST = new Error('Socket disconnected');
const sent = () => request.mock.calls.map(([{ path, body }]) => [path, body?.messageId, body?.silent]);

/** The read marks that the next page start sends. */
async function told(): Promise<unknown[]> {
  // Clears earlier calls and prepared failures, so `sent()` then lists just what this start sends,
  // and the sending succeeds.
  request.mockReset();
  sendKeptReadMarks();
  await vi.advanceTimersByTimeAsync(10);
  return sent();
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
  request.mockReset();
  isNow({});
  useChatStore.setState({ chats: [] });
  useAuthStore.setState({ user: { id: '1' } as User });
  useSettingsStore.setState({ settings: {} });
});

test('a read mark is sent again when the settings arrive, now visible to others', async () => {
  // Without settings the reading goes out silently, and its end does not remove the stored mark.
  // That is why the first `told()` sends 12 again with `silent: false`, and the second finds
  // nothing.
  useSettingsStore.setState({ settings: null });
  await markChatRead('7', '12');
  expect(sent()).toEqual([['/chats/7/read', 12, true]]);
  useSettingsStore.setState({ settings: {} });
  expect(await told()).toEqual([['/chats/7/read', 12, false]]);
  expect(await told()).toEqual([]);
});

test('a read mark made offline is sent on return, also by another page, but for no other user', async () => {
  request.mockRejectedValue(LOST);
  // The expectation is attached before the time moves on. Otherwise the promise would reject
  // during the wait with nobody handling it.
  const failing = expect(markChatRead('7', '12')).rejects.toBe(LOST);
  await vi.advanceTimersByTimeAsync(2500);
  await failing;

  // The user's id is part of the storage key, so user 2 finds no marks, and that of user 1 stays.
  useAuthStore.setState({ user: { id: '2' } as User });
  expect(await told()).toEqual([]);
  useAuthStore.setState({ user: { id: '1' } as User });
  // The service has too much to do when everybody returns at once.
  request.mockReset().mockRejectedValueOnce(new ApiError('Слишком много запросов', 429));
  // The first return gets the 429, which keeps the mark waiting. The second gets through, so two
  // equal requests are expected and nothing is left for the next page.
  emitAppEvent('chat-app-online');
  await vi.advanceTimersByTimeAsync(0);
  emitAppEvent('chat-app-online');
  await vi.advanceTimersByTimeAsync(0);
  expect(sent()).toEqual([
    ['/chats/7/read', 12, false],
    ['/chats/7/read', 12, false],
  ]);
  expect(await told()).toEqual([]);
});

test('a refused read mark is dropped, and a newer mark replaces a waiting one', async () => {
  request.mockRejectedValueOnce(LOST);
  // The first attempt for 12 fails and waits. Marking 13 takes its place, so 12 is not sent a
  // second time, and yet its promise resolves.
  const waiting = markChatRead('7', '12');
  await markChatRead('7', '13');
  await vi.advanceTimersByTimeAsync(2500);
  await waiting;
  expect(sent().map(([, id]) => id)).toEqual([12, 13]);

  request.mockRejectedValue(new ApiError('Чат не найден', 404));
  const refused = expect(markChatRead('8', '1')).rejects.toThrow('Чат не найден');
  await vi.advanceTimersByTimeAsync(2500);
  await refused;
  emitAppEvent('chat-app-online');
  await vi.advanceTimersByTimeAsync(0);
  expect(await told()).toEqual([]);
});

test('a mark as unread follows the read mark before it, and is sent until the service has it, also by the next page', async () => {
  const bodies = () => request.mock.calls.map(([{ body }]) => body);
  // Holds back the answer to the reading, so that the test decides when the mark as unread may
  // follow.
  const answers: (() => void)[] = [];
  request.mockImplementationOnce(() => new Promise((resolve) => answers.push(() => resolve({}))));
  request.mockRejectedValueOnce(LOST).mockRejectedValueOnce(LOST);
  useChatStore.setState({ chats: [{ id: '7', unread: 0 } as Chat] });
  void markChatRead('7', '12');
  void markChatUnread('7');
  await vi.advanceTimersByTimeAsync(0);
  expect(bodies()).toEqual([{ messageId: 12, silent: false }]);
  answers[0]?.();
  await vi.advanceTimersByTimeAsync(2500);
  // The 12 comes from the reading just made, which the store took over at once. It tells a later
  // page up to where the chat had been read when it was marked.
  expect(stored.get('chat-read-mark:1:7')).toBe('unread 12');
  emitAppEvent('chat-app-online');
  await vi.advanceTimersByTimeAsync(0);
  // Two lost attempts and the one that succeeds after the return.
  expect(bodies().slice(1)).toEqual([{ markUnread: true }, { markUnread: true }, { markUnread: true }]);
  expect(await told()).toEqual([]);

  useChatStore.setState({ chats: [] }); // The next page may not have its chats yet.
  stored.set('chat-read-mark:1:7', 'unread 12');
  await told();
  expect(bodies()).toEqual([{ markUnread: true }]);
  expect(stored.size).toBe(0);
});

// In the first case nothing is newer than 12, so a count of 1 can only be a mark. In the second,
// message 14 explains the count, and in the third, 12 is newer than the 9 that the service knows.
// In the last, the chat was already marked, so `12 unmarked` is stored and the reading is sent
// even though the service still counts 1.
test.each([
  { name: 'a reading yields to a later mark as unread', now: { unread: 1, lastReadMessageId: 12 }, told: [] },
  { name: 'a reading holds when others have written since', now: { unread: 2, lastMessageId: '14' }, told: [12] },
  { name: 'a reading holds while the service knows less', now: { unread: 3, lastReadMessageId: 9 }, told: [12] },
  { name: 'a reading takes away the mark that it has met', before: { unread: 1 }, told: [12] },
])('$name, if it was sent late', async ({ before, now = { unread: 1, lastReadMessageId: 12 }, told: expected }) => {
  const chat = { id: '7', unread: 0, lastMessageId: '12', lastReadMessageId: 12 };
  useChatStore.setState({ chats: [{ ...chat, ...before } as Chat] });
  request.mockRejectedValue(LOST);
  markChatRead('7', '12').catch(() => {});
  await vi.advanceTimersByTimeAsync(2500);
  isNow({ ...chat, ...now });
  expect((await told()).map((entry) => (entry as unknown[])[1])).toEqual(expected);
});

test('a mark as unread yields to a later reading, if it was sent late', async () => {
  useChatStore.setState({ chats: [{ id: '7', unread: 0, lastReadMessageId: 12 } as Chat] });
  request.mockRejectedValue(LOST);
  void markChatUnread('7');
  await vi.advanceTimersByTimeAsync(2500);
  // The mark was stored with 12. As 15 is beyond that, the chat has been read elsewhere since, and
  // the local mark is taken back as well.
  isNow({ lastReadMessageId: 15 });
  expect(await told()).toEqual([]);
  expect(useChatStore.getState().chats).toMatchObject([{ unread: 0, manualUnread: undefined }]);
});

test('a page that closes before the answer to a mark as unread lets other devices undo it', async () => {
  request.mockReturnValue(new Promise(() => {}));
  // A connected page clears the stored mark before sending. The request never gets an answer here,
  // so `onEnd` cannot be what leaves the next page with nothing to send.
  isSocketConnected.mockReturnValueOnce(true);
  void markChatUnread('7');
  await vi.advanceTimersByTimeAsync(0);
  expect(sent()).toHaveLength(1);
  expect(await told()).toEqual([]);
});
