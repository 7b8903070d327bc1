/*
 * Runs the chat list loader and the message warm-up against the real chat store, with the chat and
 * message requests and the chat cache replaced by mocks. A test sets what the device and the
 * service will answer and when, starts a load, moves the fake clock, and then reads the store.
 * Since both modules keep their progress in module variables, they are imported anew before each
 * test, while the mock functions are shared and have to be reset. What is checked is mostly order:
 * which list was requested, answered or changed first decides what stays on screen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';

/**
 * Vitest moves the `vi.mock` calls above the imports, so the functions that their factories use
 * must exist even earlier. They also outlive `vi.resetModules`, which lets a test set answers for
 * freshly imported modules.
 */
const { getChatsHttp, getMessages, getMessagesBulk, cacheLoadChats, cacheLoadMessages, clearChatCache } = vi.hoisted(
  () => ({
    getChatsHttp: vi.fn(),
    getMessages: vi.fn(),
    getMessagesBulk: vi.fn(),
    cacheLoadChats: vi.fn(),
    cacheLoadMessages: vi.fn(),
    clearChatCache: vi.fn(),
  }),
);
vi.mock('../api/chats-api', () => ({ getChatsHttp }));
vi.mock('../api/message-pages', () => ({ getMessages, getMessagesBulk, invalidateMessagesCache: vi.fn() }));
vi.mock('../cache/chat-cache', () => ({
  cacheLoadChats,
  cacheLoadMessages,
  clearChatCache,
  clearChatMessageCache: vi.fn(),
}));
vi.mock('../cache/chat-cache-watchers', () => ({ watchChatListCache: vi.fn() }));

const chat = (id: string, fields: Partial<Chat> = {}) => ({ id, kind: 'dm', name: id, unread: 0, ...fields }) as Chat;
/**
 * The id becomes the last digit of the seconds, so it must be a single digit. A higher id is then
 * also a later message: '4' is sent at 09:30:04, '5' one second after.
 */
const message = (id: string) => ({ id, text: id, from: 'them', rawTime: `2025-03-01T09:30:0${id}.000Z` }) as Message;
const shown = () => useChatStore.getState().chats.map(({ id }) => id);
/**
 * The delay runs from the call of `later`, not from the request that receives the promise. The
 * tests therefore start loading before they move the clock.
 */
const later = <T>(value: T, delayMs: number) => new Promise<T>((resolve) => setTimeout(resolve, delayMs, value));

type Loader = typeof import('./chat-list-loader');
let loader: Loader;
let useChatStore: (typeof import('../stores/chat-store'))['useChatStore'];
let warmup: typeof import('./chat-warmup');

/** Each test is a page of its own. */
beforeEach(async () => {
  // Comes before the imports, so that a timer set while a module loads also runs on the fake
  // clock.
  vi.useFakeTimers();
  // Otherwise `listedAt` would survive from the previous test, `hasServerList` would be true from
  // the start, and the list of the device would not be shown.
  vi.resetModules();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
  // All imports up to the stores must follow the reset and share one module registry. A store
  // imported at the top of the file would be another instance than the one the loader fills.
  loader = await import('./chat-list-loader');
  warmup = await import('./chat-warmup');
  ({ useChatStore } = await import('../stores/chat-store'));
  const { useAuthStore } = await import('../stores/auth-store');
  // Without a user id, `readStoredList` resolves to an empty list and does not ask the cache.
  useAuthStore.setState({ user: { id: '1' } as never });
  // `mockReset` also drops unused `...Once` answers of the previous test. The defaults describe an
  // empty device and a service without chats.
  cacheLoadChats.mockReset().mockResolvedValue([]);
  cacheLoadMessages.mockReset().mockResolvedValue([]);
  clearChatCache.mockReset();
  getChatsHttp.mockReset().mockResolvedValue([]);
  getMessagesBulk.mockReset().mockResolvedValue(new Map());
  getMessages.mockReset().mockRejectedValue(new Error('offline'));
});
afterEach(() => void vi.useRealTimers());

test('the list of the device is shown until that of the service arrives', async () => {
  cacheLoadChats.mockReturnValue(later([chat('1'), chat('2')], 10));
  getChatsHttp.mockReturnValue(later([chat('2'), chat('3')], 500));
  const drafts = vi.fn();
  const forget = loader.onChatsLoaded(drafts);
  loader.startChatListLoader();
  await vi.advanceTimersByTimeAsync(10);
  expect(shown()).toEqual(['1', '2']);
  // The handlers are called in `refreshChatsHttp`, after an answer of the service. A stored list
  // does not pass through there.
  expect(drafts).not.toHaveBeenCalled();
  // The clock is now at 510 ms, past the 500 ms of the service. Chat 1 goes because the new list
  // does not contain it.
  await vi.advanceTimersByTimeAsync(500);
  expect(shown()).toEqual(['2', '3']);
  expect(drafts).toHaveBeenCalledOnce();
  forget();
});

test('neither a late list of the device nor a failing service changes the shown list', async () => {
  // When this list arrives at 900 ms, `listedAt` has been set since 500 ms, and `showStoredList`
  // returns before it touches the store.
  cacheLoadChats.mockReturnValue(later([chat('1')], 900));
  getChatsHttp.mockReturnValue(later([chat('2')], 500));
  loader.startChatListLoader();
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual(['2']);
  getChatsHttp.mockRejectedValue(new Error('Не удалось загрузить список чатов'));
  // The error leaves `refreshChatsHttp` at the request itself, before any state is changed.
  await expect(loader.refreshChatsHttp()).rejects.toThrow();
  expect(shown()).toEqual(['2']);
});

test('a list does not undo what was read, received or joined after its request', async () => {
  useChatStore.getState().setChats([chat('1', { unread: 2 }), chat('2'), chat('3', { unread: 4 }), chat('5')]);
  getChatsHttp.mockReturnValue(
    later(
      [
        chat('1', { unread: 2 }),
        chat('2'),
        chat('3', { unread: 9 }),
        ...['5', '6'].map((id) => chat(id, { unread: 1 })),
      ],
      500,
    ),
  );
  // The chats known before are copied synchronously, ahead of the first `await`. Whatever the next
  // lines do therefore counts as a change after the request.
  const list = loader.refreshChatsHttp();
  useChatStore.getState().markRead('1');
  useChatStore.getState().upsertChat(chat('2', { unread: 1 }));
  useChatStore.getState().upsertChat(chat('4', { unread: 3 }));
  // Chat 5 has 0 unread both at the request and at the answer, so comparing counts would not
  // reveal that it was read in between. Chat 6 was not known at the request at all.
  for (const id of ['5', '6']) {
    useChatStore.getState().upsertChat(chat(id, { unread: 1 }));
    useChatStore.getState().markRead(id, 0, '12');
  }
  await vi.advanceTimersByTimeAsync(500);
  await list;
  // Chat 3 did not change locally, so the 9 of the service replaces its 4. Chat 4 is missing from
  // the answer but joined after the request, so it stays.
  expect(useChatStore.getState().chats.map(({ id, unread }) => [id, unread])).toEqual([
    ['4', 3],
    ['1', 0],
    ['2', 1],
    ['3', 9],
    ['5', 0],
    ['6', 0],
  ]);
});

test('a list corrects the counts of an earlier one that has arrived since its request', async () => {
  useChatStore.getState().setChats([chat('1'), chat('2')]);
  getChatsHttp
    .mockReturnValueOnce(later([chat('1', { unread: 1 }), chat('2', { unread: 1, lastReadMessageId: 5 })], 100))
    .mockReturnValueOnce(later([chat('1', { lastReadMessageId: 9 }), chat('2', { unread: 2 })], 500));
  // Both requests start from counts of 0. When the second answer comes, the store says 1 for both
  // chats, but this comes from the first list and not from an event, so it must not be kept as a
  // newer change.
  const lists = [loader.refreshChatsHttp(), loader.refreshChatsHttp()];
  await vi.advanceTimersByTimeAsync(500);
  await Promise.all(lists);
  expect(useChatStore.getState().chats.map(({ unread }) => unread)).toEqual([0, 2]);
});

test('a list that a later one has overtaken changes nothing', async () => {
  // The second request is answered at 100 ms. At 500 ms `isNewest` is false for the first, which
  // returns its chats without showing them.
  getChatsHttp.mockReturnValueOnce(later([chat('1')], 500)).mockReturnValueOnce(later([chat('2')], 100));
  const lists = [loader.refreshChatsHttp(), loader.refreshChatsHttp()];
  await vi.advanceTimersByTimeAsync(500);
  await Promise.all(lists);
  expect(shown()).toEqual(['2']);
});

test('after a break of the line, only a list that was requested later holds', async () => {
  const isFresh = vi.fn();
  await loader.refreshChatsHttp();
  expect(loader.hasFreshChats()).toBe(true);
  getChatsHttp.mockReturnValueOnce(later([chat('1')], 500)).mockReturnValueOnce(later([chat('1')], 900));
  const early = loader.refreshChatsHttp();
  // The clock stands still here, so the order of the calls decides: `early` was asked before the
  // doubt and cannot end it, `late` was asked after it and can.
  loader.doubtChats();
  void loader.freshChats().then(isFresh);
  const late = loader.refreshChatsHttp();
  await vi.advanceTimersByTimeAsync(500);
  await early;
  expect([loader.hasFreshChats(), isFresh.mock.calls.length]).toEqual([false, 0]);
  await vi.advanceTimersByTimeAsync(400);
  await late;
  expect([loader.hasFreshChats(), isFresh.mock.calls.length]).toEqual([true, 1]);

  // When the service has failed to send it, those who wait ask again, together and less and less.
  getChatsHttp.mockReset().mockRejectedValue(new Error('502'));
  loader.recountChats();
  void loader.freshChats().then(isFresh);
  void loader.freshChats().then(isFresh);
  await vi.advanceTimersByTimeAsync(6000);
  // One request comes from `recountChats`, the other from the shared wait after about 5 s. The two
  // waiters add none of their own.
  expect(getChatsHttp).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(120_000);
  // Three more in two minutes, because the pauses grow. A constant pause of 5 s would have made
  // about 24.
  expect(getChatsHttp).toHaveBeenCalledTimes(5);
  getChatsHttp.mockResolvedValue([]);
  await vi.advanceTimersByTimeAsync(60_000);
  // One call from the first part of the test and one for each of the two later waiters.
  expect([loader.hasFreshChats(), isFresh.mock.calls.length]).toEqual([true, 3]);
});

test('messages that were deleted while the device was offline disappear', async () => {
  const at = (id: string) => `2025-03-01T09:30:0${id}.000Z`;
  const ended = (id: string, last: string, fields: Partial<Chat> = {}) =>
    chat(id, { lastMessageId: last, lastMessageAt: at(last), preview: last, ...fields });
  cacheLoadChats.mockResolvedValue([ended('1', '5'), ended('2', '5'), ended('3', '5')]);
  getChatsHttp.mockReturnValue(later([ended('1', '4'), chat('2'), ended('3', '4')], 500));
  loader.startChatListLoader();
  // Lets the stored chats reach the store first, so that the messages below are added to existing
  // chats.
  await vi.advanceTimersByTimeAsync(10);
  const { setMessages, addMessage } = useChatStore.getState();
  setMessages('1', [message('4'), message('5')]);
  addMessage('3', message('6')); // Newer than the list.
  await vi.advanceTimersByTimeAsync(500);
  const { chats } = useChatStore.getState();
  // Chat 2 comes without a last message, so the stored '5' has to be cleared rather than kept.
  // Message 6 arrived in chat 3 after the request and outlasts the 4 of the list.
  expect(Object.fromEntries(chats.map(({ id, lastMessageId, preview }) => [id, [lastMessageId, preview]]))).toEqual({
    1: ['4', '4'],
    2: [undefined, undefined],
    3: ['6', '6'],
  });
  expect(
    useChatStore
      .getState()
      .chats.find(({ id }) => id === '1')
      ?.messages?.map(({ id }) => id),
  ).toEqual(['4']);
});

test('with nothing to show, a failing service is asked again until there are chats', async () => {
  getChatsHttp.mockRejectedValueOnce(new Error('503')).mockRejectedValueOnce(new Error('503'));
  getChatsHttp.mockResolvedValue([chat('1')]);
  loader.startChatListLoader();
  // One millisecond before the first retry is due. An empty store keeps `loadFirstList` in its
  // loop, so the third request follows by 10 s.
  await vi.advanceTimersByTimeAsync(4999);
  expect([shown(), getChatsHttp.mock.calls.length]).toEqual([[], 1]);
  await vi.advanceTimersByTimeAsync(5001);
  expect([shown(), getChatsHttp.mock.calls.length]).toEqual([['1'], 3]);
});

test('the list of the device gives way to that of the service, however often it fails at first', async () => {
  cacheLoadChats.mockResolvedValue([chat('1')]);
  getChatsHttp.mockRejectedValueOnce(new Error('503')).mockRejectedValueOnce(new Error('503'));
  getChatsHttp.mockResolvedValue([chat('1'), chat('2')]);
  loader.startChatListLoader();
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual(['1']);
  // With stored chats on screen, `loadFirstList` ends after the first failure and leaves the
  // retries to `freshChats`, whose pauses grow. Hence the longer time.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(shown()).toEqual(['1', '2']);
});

test('a database that never answers does not keep the service from being asked again', async () => {
  cacheLoadChats.mockReturnValue(new Promise(() => {}));
  getChatsHttp.mockRejectedValueOnce(new Error('offline')).mockResolvedValue([chat('1')]);
  loader.startChatListLoader();
  // The stored list does not settle, so the loop waits for `nextChance` twice before it asks
  // again: once in the race and once after it.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(shown()).toEqual(['1']);
});

test('a refresh during a running request gets the answer of the next request', async () => {
  getChatsHttp.mockReturnValueOnce(later([chat('1')], 500)).mockResolvedValue([chat('2')]);
  loader.startChatListLoader();
  // The loader's own request is already running, so both calls receive the same `nextLoad`
  // promise. That makes two requests in total, not three.
  const wishes = [loader.refreshChatList(), loader.refreshChatList()];
  await vi.advanceTimersByTimeAsync(500);
  await Promise.all(wishes);
  expect(shown()).toEqual(['2']);
  expect(getChatsHttp).toHaveBeenCalledTimes(2);
});

test('a list that cannot be drawn stays until the service has answered', async () => {
  const broken = [chat('1', { preview: {} as never, messages: [message('4')] }), chat(5 as never), chat('peer:7')];
  const { replaceChats, setActiveChatId } = useChatStore.getState();
  replaceChats(broken);
  setActiveChatId('1');
  getChatsHttp.mockRejectedValueOnce(new Error('offline'));
  await expect(loader.replaceChatList()).rejects.toThrow('offline');
  // `toBe` compares the array itself: the failed request must leave the store untouched, not
  // merely equal.
  expect(useChatStore.getState().chats).toBe(broken);
  expect(clearChatCache).not.toHaveBeenCalled();

  getChatsHttp.mockResolvedValue([chat('1', { preview: 'Да' }), chat('5')]);
  await loader.replaceChatList();
  // The numeric id 5 does not match the listed '5' and is neither open nor a placeholder, so that
  // record is dropped. 'peer:7' is a placeholder and is put before the listed chats.
  expect(shown()).toEqual(['peer:7', '1', '5']);
  expect(useChatStore.getState().chats[1]).toMatchObject({ preview: 'Да', messages: [{ id: '4' }] });
  expect(clearChatCache).toHaveBeenCalledOnce();

  // The list still fails, so the fault is in a chat that the service does not know.
  await loader.replaceChatList();
  // The successful replacement before set `wasReplaced`, so now the records of the service are
  // taken alone.
  expect(shown()).toEqual(['1', '5']);
  setActiveChatId(null);
});

test('the chats that are most likely to be opened come first in their section', () => {
  const chats = [
    chat('1'),
    chat('2', { pinned: true }),
    chat('3', { unread: 2 }),
    chat('4', { archived: true }),
    chat('5'),
    chat('6', { manualUnread: true }),
  ];
  const { main, foldered, archived } = warmup.splitChatsForWarmup(chats, [
    { id: 'work', name: '', chatIds: ['5', '3', '4'] },
  ]);
  // Chat 4 is in the folder too, but being archived decides its section. In the main section the
  // manually unread 6 precedes the pinned 2.
  const ids = [main, foldered, archived].map((section) => section.map(({ id }) => id).join(''));
  expect(ids).toEqual(['621', '35', '4']);
});

test('messages are requested section by section, and for the same chats only once in 12 s', async () => {
  const folders = [{ id: 'work', name: '', chatIds: ['2'] }];
  const chats = [chat('1'), chat('2'), chat('3', { archived: true })];
  useChatStore.getState().setChats(chats);
  // Answers for the first id of a request, which is enough because each request expected here
  // holds one chat.
  getMessagesBulk.mockImplementation(
    async ([id = '']) => new Map([[id, { messages: [message(id)], prevCursor: null }]]),
  );
  const asked = () => getMessagesBulk.mock.calls.map(([ids]) => ids.join());

  warmup.scheduleChatWarmup(chats, folders);
  await vi.advanceTimersByTimeAsync(650);
  expect(asked()).toEqual(['1']);
  warmup.scheduleChatWarmup(chats, folders);
  await vi.advanceTimersByTimeAsync(3600);
  expect(asked()).toEqual(['1', '2']);
  await vi.advanceTimersByTimeAsync(2900);
  expect(asked()).toEqual(['1', '2', '3']);
  expect(useChatStore.getState().chats.map(({ messages }) => messages?.length)).toEqual([1, 1, 1]);

  await vi.advanceTimersByTimeAsync(12_000);
  useChatStore.getState().setActiveChatId('1');
  // Without folders, chats 1 and 2 share the main section. The 12 s are over, yet the request
  // names just '2', because chat 1 is open.
  warmup.scheduleChatWarmup(chats, []);
  await vi.advanceTimersByTimeAsync(650);
  expect(asked().at(-1)).toBe('2');
});

test('if the common request fails, each chat is requested separately', async () => {
  const chats = [chat('7'), chat('8')];
  useChatStore.getState().setChats(chats);
  getMessages.mockImplementation(async (id) => {
    if (id === '7') throw new Error('offline');
    return { messages: [message(id)], prevCursor: null };
  });
  // `getMessagesBulk` still has its default answer, an empty map. With no entry for 7 or 8, each
  // is requested through `getMessages`, and the error of 7 must not cost 8 its messages.
  warmup.scheduleChatWarmup(chats, []);
  await vi.advanceTimersByTimeAsync(650);
  expect(useChatStore.getState().chats.map(({ messages }) => messages?.length)).toEqual([undefined, 1]);
});
