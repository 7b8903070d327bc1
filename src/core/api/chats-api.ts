/** Requests that fetch and join chats. They change no store: callers put the results there. */

import { moment } from '../moment';
import type { Chat } from '../records/chat';
import { transformChat } from '../records/transform-chat';
import { chatChanges, findChat } from '../stores/chat-store';
import { countUnseen } from '../stores/seen-ahead';
import { asRecord, listIn } from '../text/values';
import { apiClient } from './api-client';
import { chatPath } from './paths';
import { readSocketFirst } from './socket-first';
import { socketApiRequest } from './socket-request';

const SOCKET_LIMIT_MS = 800;
/** A reload of the list waits for the previous load, so a load that hangs must end. */
const HTTP_LIMIT_MS = 60_000;

/** Every chat of the signed-in user. */
export async function getChatsHttp(): Promise<Chat[]> {
  const askedAt = moment();
  const chats = await readOverEither('/chats?limit=50', readChatList);
  return chats.flatMap((chat) => chatChanges.since(chat.id, askedAt, chat) ?? []);
}

/** One chat with all its members. */
export const getChat = (chatId: string): Promise<Chat | null> => upToDate(askForChat(chatId));

/** The same with the count of the service. It tells what other devices have read, or marked as unread. */
export const getChatAsCounted = (chatId: string): Promise<Chat | null> => withLaterChanges(askForChat(chatId));

const askForChat = (chatId: string): Promise<Chat | null> => readOverEither(chatPath(chatId), readAskedChat);

function readAskedChat(reply: unknown): Chat | null {
  // An empty answer does not say that there is no such chat. It may have a draft, which the next one would replace.
  if (Object.keys(asRecord(reply)).length === 0) throw new Error('Не удалось загрузить чат');
  return readChat(reply);
}

/** The chat of an answer, with the changes that have overtaken it on its way. */
export async function upToDate(answer: Promise<Chat | null>): Promise<Chat | null> {
  const latest = await withLaterChanges(answer);
  // The user may have read messages here that the service still counted.
  return latest && { ...latest, unread: findChat(latest.id)?.unread ?? latest.unread };
}

async function withLaterChanges(answer: Promise<Chat | null>): Promise<Chat | null> {
  const askedAt = moment();
  const chat = await answer;
  return (chat && chatChanges.since(chat.id, askedAt, chat)) ?? null;
}

export const createPrivateChat = (userId: string): Promise<Chat | null> =>
  postForChat('/chats/private', { userId: Number(userId) });

let savedChatRequest: Promise<Chat | null> | null = null;

/** The chat with saved messages, created on first use. Calls at the same moment share one request. */
export function ensureSavedChat(): Promise<Chat | null> {
  savedChatRequest ??= postForChat('/chats/saved').finally(() => {
    savedChatRequest = null;
  });
  return savedChatRequest;
}

/** Joins a public chat; a bot is also started. */
export const joinPublicChat = (chatIdOrHandle: string, startBot = true): Promise<Chat | null> =>
  join(chatPath(chatIdOrHandle, 'join'), startBot);

export const joinPublicBot = (botIdOrHandle: string, startBot = true): Promise<Chat | null> =>
  join(`/bots/${encodeURIComponent(botIdOrHandle)}/join`, startBot);

export async function startBotChat(chatId: string): Promise<void> {
  await post(chatPath(chatId, 'messages'), { body: '/start' });
}

/**
 * Reads the chat from a reply or event that either holds the chat under `chat` or is the chat itself. Messages that the
 * user has seen in their topics are not unread.
 */
export function readChat(reply: unknown): Chat | null {
  const record = asRecord(reply);
  const chat = transformChat(record.chat ?? record);
  return chat?.kind === 'group' && chat.unread > 0 ? { ...chat, unread: countUnseen(chat) } : chat;
}

function readChatList(reply: unknown): Chat[] {
  const list = listIn(reply, 'chats');
  // Any other reply would look like "no chats" and empty the list on screen.
  if (!list) throw new Error('Не удалось загрузить список чатов');
  return list.map(readChat).filter((chat) => chat !== null);
}

const readOverEither = <T>(path: string, read: (reply: unknown) => T): Promise<T> =>
  readSocketFirst({
    path,
    timeoutMs: SOCKET_LIMIT_MS,
    overHttp: async () => (await apiClient.get(path, { timeout: HTTP_LIMIT_MS, cache: 'no-store' })).data,
    read,
  });

const post = (path: string, body: Record<string, unknown> = {}) => socketApiRequest({ method: 'POST', path, body });

/** Sends a request whose answer is a chat. */
export const postForChat = async (path: string, body?: Record<string, unknown>) => readChat(await post(path, body));

async function join(path: string, startBot: boolean): Promise<Chat | null> {
  const chat = await postForChat(path);
  if (startBot && chat?.kind === 'bot') {
    try {
      await startBotChat(chat.id);
    } catch {
      // The user has joined the chat anyway, and can still press its start button.
    }
  }
  return chat;
}
