/*
 * Runs the cache through its public functions, once on a simulated IndexedDB and once on an SQL
 * database in memory, by switching what isNativeApp answers. The replaced platform modules share
 * one state object, through which a test can lock the secure store or look at raw rows. Modules
 * are loaded once for the whole file, so their state outlives a test, and the groups clear the
 * cache before each one. The last group starts the watchers and drives them through the chat
 * store.
 */
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { openIndexedDb } from '../../platform/browser/indexed-db';
import { pause } from '../../platform/browser/pause';
import type { SqlDatabase } from '../../platform/phone/sql-database';
import { usePageEnd } from '../page-end';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import type { User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { useChatStore } from '../stores/chat-store';
import {
  cacheLoadChats,
  cacheLoadMessages,
  cacheSaveChats,
  cacheSaveMessages,
  clearAllMessageCache,
  clearChatCache,
  clearChatMessageCache,
} from './chat-cache';
import { watchChatListCache, watchMessageCache } from './chat-cache-watchers';
import { cacheLoadFirstChats } from './first-chats';

/**
 * Hoisted, because vi.mock calls are moved above the imports and their factories could not reach
 * an ordinary constant yet.
 */
const phone = vi.hoisted(() => ({
  isNative: false,
  secrets: new Map<string, string>(),
  areSecretsShut: false,
  database: undefined as SqlDatabase | undefined,
}));
vi.mock('../../platform/app-kind', () => ({ isNativeApp: () => phone.isNative }));
vi.mock('../../platform/phone/secure-store', () => ({
  loadSecureStorage: async () => ({
    get: async (key: string) => {
      if (phone.areSecretsShut) throw new Error('Locked');
      return phone.secrets.get(key) ?? null;
    },
    set: async (key: string, value: string) => void phone.secrets.set(key, value),
  }),
}));
vi.mock('../../platform/phone/sql-database', async () => {
  const { openMemorySqlDatabase } = await import('../../platform/testing/memory-sql-database');
  // Keeps the opened database, so that tests can read and damage rows without going through the
  // cache.
  return { openSqlDatabase: async () => (phone.database = await openMemorySqlDatabase()) };
});

const chat = (id: number, fields: Partial<Chat> = {}) => ({ id: `${id}`, kind: 'dm', preview: '', ...fields }) as Chat;
/**
 * The time grows with the id, so sorting by time and sorting by id agree.
 */
const message = (id: number, fields: Partial<Message> = {}) =>
  ({
    id: `${id}`,
    kind: 'text',
    text: `Текст ${id}`,
    rawTime: new Date(id * 1000).toISOString(),
    ...fields,
  }) as Message;
/**
 * Ids begin at 60: messages(2) gives 60 and 61.
 */
const messages = (count: number) => Array.from({ length: count }, (_, index) => message(index + 60));

const signIn = (id: string) => useAuthStore.setState({ user: { id } as User });
const cachedIds = async (chatId: string) => (await cacheLoadMessages(chatId)).map(({ id }) => id);
/**
 * Loading a chat list promises no order, so both sides are compared sorted by id.
 */
const byId = (chats: Chat[]) => [...chats].sort((a, b) => Number(a.id) - Number(b.id));

test('the cache works as soon as the phone opens its secure store', async () => {
  phone.isNative = true;
  phone.areSecretsShut = true;
  // The locked store makes this save fail, but the cache hides the error from its caller. The same
  // save has to succeed after unlocking, so the failure must not be remembered.
  await cacheSaveMessages('12', messages(1));
  expect(await cachedIds('12')).toEqual([]);
  phone.areSecretsShut = false;
  await cacheSaveMessages('12', messages(1));
  expect(await cachedIds('12')).toEqual(['60']);
});

describe.each([
  ['browser', false],
  ['phone', true],
])('in the %s', (_place, isNative) => {
  beforeEach(async () => {
    phone.isNative = isNative;
    signIn('1');
    await Promise.all([clearChatCache(), clearAllMessageCache()]);
  });

  test('each account has a list of its own', async () => {
    await cacheSaveChats([chat(1), chat(2), chat(3)]);
    signIn('2');
    expect(await cacheLoadChats('2')).toEqual([]);
    await cacheSaveChats([chat(9)]);
    // Clears the list of account 2, which is signed in here. The list of account 1 has to survive
    // that.
    await clearChatCache();
    signIn('1');
    expect(byId(await cacheLoadChats('1'))).toEqual([chat(1), chat(2), chat(3)]);
  });

  test('saving again writes only the changes, also while another save is running', async () => {
    const [first, second, third] = [chat(1), chat(2), chat(3)];
    const renamed = { ...second, name: 'Анна' };
    // The second save starts while the first is under way. It renames chat 2, puts it before chat
    // 1 and drops chat 3, so it must compare with what the first one leaves behind, not with the
    // empty cache.
    await Promise.all([cacheSaveChats([first, second, third]), cacheSaveChats([renamed, first])]);
    expect(byId(await cacheLoadChats('1'))).toEqual([first, renamed]);
  });

  test('the top of a long list can be read alone', async () => {
    const stored = new Map<string, string>();
    // The ids of the first chats are kept in local storage, here replaced by a map.
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => void stored.set(key, value),
      removeItem: (key: string) => void stored.delete(key),
    });
    // Chat 0 is the newest, and each further chat is one minute older.
    const ago = (minutes: number) => ({ lastMessageAt: new Date(2e12 - minutes * 60_000).toISOString() });
    const chats = Array.from({ length: 300 }, (_, index) => chat(index, ago(index)));
    chats[3] = chat(3, { ...ago(3), archived: true });
    chats[299] = chat(299, { ...ago(299), pinned: true });
    await cacheSaveChats(chats);
    const firstIds = (await cacheLoadFirstChats('1')).map(({ id }) => Number(id)).sort((a, b) => a - b);
    // A hundred chats: the pinned 299, although it is the oldest, and the 99 newest others, which
    // are 0 to 99 without the archived 3.
    expect(firstIds).toEqual([...Array.from({ length: 100 }, (_, index) => index).filter((id) => id !== 3), 299]);
    // Nine chats are not a long list, so the remembered ids are removed and the caller has to read
    // the whole list.
    await cacheSaveChats(chats.slice(0, 9));
    expect(await cacheLoadFirstChats('1')).toEqual([]);
  });

  test('the list holds no messages, but keeps their text as the preview', async () => {
    // Message 9 is a reply in a thread, so the preview of chat 1 comes from message 8, without its
    // markup. Chat 2 names a last message that is not loaded, so its preview stays empty.
    const loaded = { messages: [message(8, { text: '**Привет**' }), message(9, { parentMessageId: '8' })] };
    await cacheSaveChats([chat(1, loaded), chat(2, { ...loaded, lastMessageId: '12' })]);
    expect(byId(await cacheLoadChats('1'))).toEqual([chat(1, { preview: 'Привет' }), chat(2, { lastMessageId: '12' })]);
  });

  test('keeps the newest fifty messages of each chat in their order', async () => {
    await cacheSaveMessages('12', messages(80));
    // The id 123 begins with 12, so this shows that saving or clearing one chat does not touch the
    // other.
    await cacheSaveMessages('123', [message(5), message(6, { pending: true })]);
    // An empty list returns before it reaches the storage. Of the ids 60 to 139, the chat keeps 90
    // to 139.
    await cacheSaveMessages('12', []);
    expect(await cachedIds('12')).toEqual(
      messages(80)
        .slice(-50)
        .map(({ id }) => id),
    );
    expect(await cachedIds('123')).toEqual(['5']);
    await clearChatMessageCache('12');
    expect([await cachedIds('12'), await cachedIds('123')]).toEqual([[], ['5']]);
  });

  test('clearing is not undone by a save that began before it', async () => {
    // Not awaited on purpose: the clearing has to be requested while this save is still open.
    const save = cacheSaveMessages('12', messages(50));
    await clearAllMessageCache();
    await save;
    expect(await cachedIds('12')).toEqual([]);
  });
});

test('a browser stores no text of a secret chat', async () => {
  phone.isNative = false;
  signIn('1');
  const secret = chat(7, { kind: 'secret', preview: 'Тайна' });
  // Saving messages looks up the kind of the chat in the store. Without this line, chat 7 would
  // not count as secret there.
  useChatStore.setState({ chats: [secret] });
  await cacheSaveChats([secret]);
  await cacheSaveMessages('7', messages(1));
  // Reads the raw records, to see what is really stored and not what the cache returns.
  const stored = await (await openIndexedDb('chat-list-1', 2, [])).getAll('chats');
  expect(stored).toEqual([{ ...secret, preview: '' }]);
  expect(await cachedIds('7')).toEqual([]);
});

test('the phone encrypts every row, also old ones when it reads them, and skips damaged ones', async () => {
  phone.isNative = true;
  signIn('1');
  await cacheSaveMessages('12', messages(2));
  const rows = () => phone.database?.query<{ data: string }>('SELECT data FROM messages ORDER BY key');
  expect((await rows())?.every(({ data }) => /^enc:v1:[\w+/=]{16}:[\w+/=]+$/.test(data))).toBe(true);

  // Keeps the prefix of an encrypted row, but cannot be decrypted. Only message 60 may be lost by
  // that.
  await phone.database?.run(`UPDATE messages SET data = 'enc:v1:AAAA:AAAA' WHERE msg_id = '60'`);
  const plain = ['12:99', '12', '99', JSON.stringify(message(99))];
  await phone.database?.run('INSERT INTO messages (key, chat_id, msg_id, data) VALUES (?, ?, ?, ?)', plain);
  expect(await cachedIds('12')).toEqual(['61', '99']);
  // The first reading has queued the rewrite of the plain row, so this one runs after it and sees
  // the new rows.
  expect(await cachedIds('12')).toEqual(['61', '99']);
  // Two rows, not three: the rewrite replaced all rows of the chat and left out the damaged one.
  expect((await rows())?.map(({ data }) => data.slice(0, 7))).toEqual(['enc:v1:', 'enc:v1:']);
});

describe('beside the chat store', () => {
  beforeEach(async () => {
    phone.isNative = false;
    signIn('1');
    await Promise.all([clearChatCache(), clearAllMessageCache()]);
    useChatStore.setState({ chats: [] });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // Both watchers return at once if they already run, so repeating this before each test adds no
    // second subscription.
    watchChatListCache();
    watchMessageCache();
  });
  afterEach(() => vi.useRealTimers());

  // One second covers both delays, 150 and 400 milliseconds. Real timers come back before the
  // reading, which gives the saves time to go on.
  const settle = async () => {
    vi.advanceTimersByTime(1000);
    vi.useRealTimers();
    await cacheLoadChats('1');
  };

  test('a change is saved on the device soon after', async () => {
    const { setChats, setMessages, addMessage } = useChatStore.getState();
    setChats([chat(1), chat(2)]);
    setMessages('1', [message(5)]);
    addMessage('1', message(6, { pending: true }));
    addMessage('2', message(7, { failed: true }));
    await settle();
    // Message 6 is pending and is not stored. Message 7 has failed but is not pending, so it is
    // kept.
    expect([await cachedIds('1'), await cachedIds('2')]).toEqual([['5'], ['7']]);
    expect(byId(await cacheLoadChats('1')).map(({ id }) => id)).toEqual(['1', '2']);
  });

  test('in a crowd, few saves run at once, and the stored list keeps up', async () => {
    vi.useRealTimers();
    // The original is kept, because the replacement still has to open real transactions while it
    // counts them.
    const begin = IDBDatabase.prototype.transaction;
    const running = new Set<IDBTransaction>();
    let most = 0;
    vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (this: IDBDatabase, ...of) {
      const transaction = begin.apply(this, of);
      running.add(transaction);
      most = Math.max(most, running.size);
      transaction.addEventListener('complete', () => running.delete(transaction));
      return transaction;
    });
    const { setChats, addMessage } = useChatStore.getState();
    const chats = Array.from({ length: 20 }, (_, index) => chat(index + 1));
    setChats(chats);
    // A thousand messages over at least one second, much longer than either delay, so changes keep
    // arriving during the saves.
    for (let round = 0; round < 50; round += 1) {
      for (const { id } of chats) addMessage(id, message(100 + round));
      await pause(20);
    }
    expect([(await cacheLoadChats('1')).length, (await cachedIds('20')).length > 0]).toEqual([20, true]);
    expect(most).toBeLessThan(4);
  });

  test('a page that has ended stores no chats and messages any more', async () => {
    const { setChats, setMessages } = useChatStore.getState();
    setChats([chat(1)]);
    setMessages('1', [message(5)]);
    // Set after the changes but before settle moves the clock: the watchers look at the end of the
    // page when they save.
    usePageEnd.setState({ isOver: true });
    await Promise.all([clearChatCache(), clearAllMessageCache()]);
    await settle();
    // Reset because the other tests share this state.
    usePageEnd.setState({ isOver: false });
    expect([await cacheLoadChats('1'), await cachedIds('1')]).toEqual([[], []]);
  });

  test('a sign-out keeps the list on the device, and saves no messages for the next user', async () => {
    await cacheSaveChats([chat(1)]);
    const { setChats, setMessages } = useChatStore.getState();
    setChats([chat(1)]);
    setMessages('1', [message(5)]);
    // The watchers read the store when their delay ends. By then it is empty, so the list is not
    // overwritten and there are no messages to save.
    setChats([]);
    await settle();
    expect((await cacheLoadChats('1')).length).toBe(1);
    expect(await cachedIds('1')).toEqual([]);
  });
});
