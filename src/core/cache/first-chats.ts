/**
 * The chats at the top of a long list. Reading thousands of chats takes so long that the first screen does not wait for
 * it. The device remembers only which chats these are.
 */

import { isNativeApp } from '../../platform/app-kind';
import { readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import type { Chat } from '../records/chat';
import { compareChatListEntries } from '../records/chat-order';
import { idbLoadChatsById } from './chat-cache-browser';

/** More than the chat list draws at first, because it leaves out a few. */
const FIRST_CHATS = 100;
/** A shorter list is read as a whole. */
const LONG_LIST = 200;

const keyOf = (userId: string) => `chat:first-chats:v1:${userId}`;

/** Call this with every list that is saved. */
export function rememberFirstChats(userId: string, chats: readonly Chat[]): void {
  const listed = chats.length > LONG_LIST ? chats.filter(({ archived }) => !archived) : [];
  const first = listed.sort(compareChatListEntries).slice(0, FIRST_CHATS);
  const ids = first.length > 0 ? JSON.stringify(first.map(({ id }) => id)) : null;
  if (ids !== readLocalValue(keyOf(userId))) storeLocalValue(keyOf(userId), ids);
}

/** The first chats of a person's cached list, in no particular order. Empty if the list is short. */
export async function cacheLoadFirstChats(userId: string): Promise<Chat[]> {
  const ids = readLocalJson(keyOf(userId));
  if (!Array.isArray(ids) || ids.length === 0) return [];
  try {
    return await (isNativeApp()
      ? (await import('./chat-cache-sql')).sqlLoadChatsById(userId, ids.map(String))
      : idbLoadChatsById(userId, ids.map(String)));
  } catch {
    return []; // The whole list may still be readable.
  }
}
