/** The cache of chats and messages in a browser. */

import type { IDBPObjectStore } from 'idb';
import { hasIndexedDb, openIndexedDb } from '../../platform/browser/indexed-db';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { withoutMessages } from '../stores/chat-merge';
import { SavedChatList } from './cached-chat';
import { createTaskQueue } from './task-queue';

const WRITTEN_AT_ONCE = 200;

const MESSAGES_DATABASE = 'chat-main';

const openChatDb = (name = MESSAGES_DATABASE) => openIndexedDb(name, 2, [{ name: 'chats', keyPath: 'id' }, 'messages']);

/** One database for each account. */
export const chatListDbName = (account: string) => `chat-list-${account}`;

const openChatListDb = (account: string) => openChatDb(chatListDbName(account));

/** Each save builds on the previous one. */
const inOrder = createTaskQueue();
let savedList: SavedChatList | null = null;

export function idbSaveChats(account: string, chats: readonly Chat[]): Promise<void> {
  return inOrder(async () => {
    const db = await openChatListDb(account);
    const { store, done } = db.transaction('chats', 'readwrite');
    await Promise.all([writeChats(store, account, chats), done]);
    savedList = new SavedChatList(account, chats);
  });
}

type ChatRows = IDBPObjectStore<unknown, ['chats'], 'chats', 'readwrite'>;

async function writeChats(store: ChatRows, account: string, chats: readonly Chat[]): Promise<void> {
  // Another page may have changed the stored list in the meantime.
  const isKnown = savedList?.account === account && savedList.size === (await store.count());
  const known = isKnown ? savedList : readSavedList(account, await store.getAll());
  savedList = null;
  if (!known) await store.clear();

  const { changed, removedIds } = (known ?? new SavedChatList(account)).compare(chats);
  await Promise.all(removedIds.map((id) => store.delete(id)));
  // Written in parts, so that a long list does not block the page.
  for (let start = 0; start < changed.length; start += WRITTEN_AT_ONCE) {
    const part = changed.slice(start, start + WRITTEN_AT_ONCE);
    await Promise.all(part.map(({ chat }) => store.put(toCachedChat(chat))));
  }
}

export function idbLoadChats(account: string): Promise<Chat[]> {
  return inOrder(async () => {
    const db = await openChatListDb(account);
    const stored = (await db.getAll('chats')) as Chat[];
    savedList = readSavedList(account, stored);
    return stored.map(toCachedChat);
  });
}

export async function idbLoadChatsById(account: string, ids: readonly string[]): Promise<Chat[]> {
  const db = await openChatListDb(account);
  const { store } = db.transaction('chats');
  const chats = (await Promise.all(ids.map((id) => store.get(id)))) as (Chat | undefined)[];
  return chats.flatMap((chat) => (chat ? toCachedChat(chat) : []));
}

export function idbClearChats(account: string): Promise<void> {
  return inOrder(async () => {
    savedList = null;
    await clearStore('chats', chatListDbName(account));
  });
}

/** Null for a list of an older version, which stored messages inside the chats. Such a list is written again as a whole. */
const readSavedList = (account: string, stored: Chat[]): SavedChatList | null =>
  stored.every((chat) => toCachedChat(chat) === chat) ? new SavedChatList(account, stored) : null;

const toCachedChat = (chat: Chat): Chat => withoutSecrets(withoutMessages(chat));

/** Browsers store databases unencrypted, so the texts of secret chats stay out of them. */
const withoutSecrets = (chat: Chat): Chat => (chat.kind === 'secret' && chat.preview ? { ...chat, preview: '' } : chat);

export async function idbSaveMessages(chatId: string, messages: readonly Message[]): Promise<void> {
  const db = await openChatDb();
  const { store, done } = db.transaction('messages', 'readwrite');
  const deletion = store.delete(messagesOf(chatId));
  const puts = messages.map((message) => store.put(message, `${chatId}:${message.id}`));
  await Promise.all([deletion, ...puts, done]);
}

export async function idbLoadMessages(chatId: string): Promise<Message[]> {
  const db = await openChatDb();
  return (await db.getAll('messages', messagesOf(chatId))) as Message[];
}

export async function idbClearMessages(chatId: string): Promise<void> {
  const db = await openChatDb();
  await db.delete('messages', messagesOf(chatId));
}

export const idbClearAllMessages = (): Promise<void> => clearStore('messages', MESSAGES_DATABASE);

/** Creates no database for this: the id of a user who has left would stay in its name. */
async function clearStore(store: string, name: string): Promise<void> {
  if (await hasIndexedDb(name)) await (await openChatDb(name)).clear(store);
}

/** The colon keeps chat 12 apart from chat 123. */
const messagesOf = (chatId: string): IDBKeyRange => IDBKeyRange.bound(`${chatId}:`, `${chatId}:\uFFFF`);
