/** Chats and messages on the device of somebody who uses a browser. */

import { openIndexedDb } from '../../platform/indexed-db';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { SavedChatList, toCachedChat } from './cached-chat';

const WRITTEN_AT_ONCE = 200;

export const openChatDb = (name = 'chat-main') =>
  openIndexedDb(name, 2, [{ name: 'chats', keyPath: 'id' }, 'messages']);

/** One database for each account. */
const openChatListDb = (account: string) => openChatDb(`chat-list-${account}`);

let savedList: SavedChatList | null = null;

export async function idbSaveChats(account: string, chats: readonly Chat[]): Promise<void> {
  const db = await openChatListDb(account);
  const { store, done } = db.transaction('chats', 'readwrite');
  // Another page may have emptied the list meanwhile.
  const isKnown = savedList?.account === account && savedList.size === (await store.count());
  const known = isKnown && savedList ? savedList : new SavedChatList(account);
  if (!isKnown) await store.clear();
  savedList = null;

  const { changed, removedIds } = known.compare(chats);
  for (const id of removedIds) void store.delete(id);
  for (let start = 0; start < changed.length; start += WRITTEN_AT_ONCE) {
    // In parts, so that a long list does not hold up the page.
    const part = changed.slice(start, start + WRITTEN_AT_ONCE);
    await Promise.all(part.map(({ chat }) => store.put(withoutSecrets(toCachedChat(chat)))));
  }
  await done;
  known.remember(chats);
  savedList = known;
}

export async function idbLoadChats(account: string): Promise<Chat[]> {
  const db = await openChatListDb(account);
  const stored = (await db.getAll('chats')) as Chat[];
  const chats = stored.map((chat) => withoutSecrets(toCachedChat(chat)));
  savedList = new SavedChatList(account, chats);
  // Older versions kept messages with their chats.
  if (chats.some((chat, index) => chat !== stored[index])) savedList = null;
  return chats;
}

export async function idbClearChats(account: string): Promise<void> {
  savedList = null;
  const db = await openChatListDb(account);
  await db.clear('chats');
}

/** A browser keeps its databases in the clear, which is no place for what a secret chat says. */
const withoutSecrets = (chat: Chat): Chat => (chat.kind === 'secret' && chat.preview ? { ...chat, preview: '' } : chat);

export async function idbSaveMessages(chatId: string, messages: readonly Message[]): Promise<void> {
  const db = await openChatDb();
  const { store, done } = db.transaction('messages', 'readwrite');
  void store.delete(messagesOf(chatId));
  for (const message of messages) void store.put(message, `${chatId}:${message.id}`);
  await done;
}

export async function idbLoadMessages(chatId: string): Promise<Message[]> {
  const db = await openChatDb();
  return (await db.getAll('messages', messagesOf(chatId))) as Message[];
}

export async function idbClearMessages(chatId: string): Promise<void> {
  const db = await openChatDb();
  await db.delete('messages', messagesOf(chatId));
}

export async function idbClearAllMessages(): Promise<void> {
  const db = await openChatDb();
  await db.clear('messages');
}

/** The colon keeps chat 12 apart from chat 123. */
const messagesOf = (chatId: string): IDBKeyRange => IDBKeyRange.bound(`${chatId}:`, `${chatId}:\uFFFF`);
