/**
 * The chat list and the newest messages on this device, shown until the service answers. Nothing here ever fails for
 * its caller: without a working storage, saves do nothing and loads find nothing.
 */

import { isNativeApp } from '../../platform/app-kind';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { getSignedInUserId } from '../stores/signed-in-user';
import { messageChanges, useChatStore } from '../stores/chat-store';
import { isLocalOnlyMessage } from '../stores/message-merge';
import { sortMessages } from '../stores/message-order';
import { isRecord } from '../text/values';
import {
  idbClearAllMessages,
  idbClearChats,
  idbClearMessages,
  idbLoadChats,
  idbLoadMessages,
  idbSaveChats,
  idbSaveMessages,
} from './chat-cache-browser';
import { rememberFirstChats } from './first-chats';

/** Loaded only on phones: browsers do not need this code. */
const loadSql = () => import('./chat-cache-sql');

/** How many messages are kept for each chat. */
const CACHED_MESSAGE_PAGE_SIZE = 50;

/** Replaces the signed-in user's cached list. */
export function cacheSaveChats(chats: readonly Chat[]): Promise<void> {
  return forSignedInUser(undefined, (userId) => {
    rememberFirstChats(userId, chats);
    return isNativeApp() ? loadSql().then((sql) => sql.sqlSaveChats(chats, userId)) : idbSaveChats(userId, chats);
  });
}

/** The cached list of a person, in no particular order. */
export const cacheLoadChats = (userId: string): Promise<Chat[]> =>
  attempt([], () => (isNativeApp() ? loadSql().then((sql) => sql.sqlLoadChats(userId)) : idbLoadChats(userId)));

/** Removes the cached list of a person, by default of the signed-in user. */
export async function clearChatCache(userId = getSignedInUserId()): Promise<void> {
  if (!userId) return;
  rememberFirstChats(userId, []);
  await attempt(undefined, () =>
    isNativeApp() ? loadSql().then((sql) => sql.sqlClearChats(userId)) : idbClearChats(userId),
  );
}

/** Replaces the chat's cached messages with the newest of these. A list without sent messages changes nothing. */
export async function cacheSaveMessages(chatId: string, messages: readonly Message[]): Promise<void> {
  const newest = messages
    .filter(({ pending }) => !pending)
    .slice(-CACHED_MESSAGE_PAGE_SIZE)
    .map(withAcceptedText);
  if (newest.length === 0 || isSecretChat(chatId)) return;
  await attempt(undefined, () =>
    isNativeApp() ? loadSql().then((sql) => sql.sqlSaveMessages(chatId, newest)) : idbSaveMessages(chatId, newest),
  );
}

/** The service may still refuse an edit. Until then, the next page must not show it as saved. */
function withAcceptedText(message: Message): Message {
  const { text, caption } = messageChanges.accepted(message.id) ?? message;
  return text === message.text ? message : { ...message, text, caption };
}

type UnsentCheck = (message: Message) => boolean;

let loadUnsentCheck = async (): Promise<UnsentCheck> => () => true;

/**
 * Sets how to load the function that tells whether a message still waits on this device to be sent. The cache does not
 * know this: the page may have closed right after the message was sent or deleted.
 */
export function setUnsentCheck(load: () => Promise<UnsentCheck>): void {
  loadUnsentCheck = load;
}

/** What the list of messages reads itself. Any other damaged field spoils only its own message. */
const TEXTS = ['clientId', 'text', 'caption', 'rawTime', 'expiresAt'];

/** A damaged record would keep the user from all other messages. */
function isSound(message: unknown): boolean {
  if (!isRecord(message) || typeof message.id !== 'string') return false;
  const { attachments = [] } = message;
  const hasTexts = TEXTS.every((field) => typeof (message[field] ?? '') === 'string');
  return hasTexts && Array.isArray(attachments) && attachments.every(isRecord);
}

/** The chat's cached messages, oldest first. */
export async function cacheLoadMessages(chatId: string): Promise<Message[]> {
  const messages = await attempt([], () =>
    isNativeApp() ? loadSql().then((sql) => sql.sqlLoadMessages(chatId)) : idbLoadMessages(chatId),
  );
  const newest = sortMessages(messages.filter(isSound)).slice(-CACHED_MESSAGE_PAGE_SIZE);
  if (!newest.some(isLocalOnlyMessage)) return newest;
  const isUnsent = await attempt(() => true, loadUnsentCheck);
  return newest.filter((message) => !isLocalOnlyMessage(message) || isUnsent(message));
}

export function clearChatMessageCache(chatId: string): Promise<void> {
  return attempt(undefined, () =>
    isNativeApp() ? loadSql().then((sql) => sql.sqlClearMessages(chatId)) : idbClearMessages(chatId),
  );
}

/** Removes the messages of all chats. The messages of one device are not separated by account. */
export function clearAllMessageCache(): Promise<void> {
  return attempt(undefined, () =>
    isNativeApp() ? loadSql().then((sql) => sql.sqlClearAllMessages()) : idbClearAllMessages(),
  );
}

const isSecretChat = (chatId: string): boolean =>
  useChatStore.getState().chats.some(({ id, kind }) => id === chatId && kind === 'secret');

async function forSignedInUser<T>(fallback: T, task: (userId: string) => Promise<T>): Promise<T> {
  const userId = getSignedInUserId();
  return userId ? attempt(fallback, () => task(userId)) : fallback;
}

async function attempt<T>(fallback: T, task: () => Promise<T>): Promise<T> {
  try {
    return await task();
  } catch {
    return fallback; // Without a working storage, the app only starts more slowly.
  }
}
