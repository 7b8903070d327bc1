/** Requests that create groups, channels, secret chats and bots. Like `chats-api.ts`, they change no store. */

import type { Chat } from '../records/chat';
import { readChatMembers } from '../records/chat-members';
import { transformChat } from '../records/transform-chat';
import { asRecord, firstOf, listIn, recordsOf, toNumber } from '../text/values';
import { apiClient } from './api-client';
import { joinPublicChat, postForChat } from './chats-api';
import { socketApiRequest } from './socket-request';

export const createSecretChat = (userId: string): Promise<Chat | null> =>
  postForChat('/secret-chats', { userId: Number(userId) });

interface NewGroup {
  chat: Chat | null;
  /** People who should have been added, but do not allow others to add them. */
  missingIds: string[];
}

export async function createGroupChat(title: string, memberIds: string[], login?: string): Promise<NewGroup> {
  const body = { title, memberIds: memberIds.map(Number), login: login || undefined };
  const reply = await socketApiRequest({ method: 'POST', path: '/chats/group', body });
  const record = asRecord(asRecord(reply).chat ?? reply);
  // The stored chat names only a few of its members, so read them from the reply.
  const joined = new Set(readChatMembers(record.members ?? record.participants).map(({ id }) => id));
  const isWhole = joined.size > 0 && joined.size >= toNumber(firstOf(record, 'memberCount', 'member_count'));
  return { chat: transformChat(record), missingIds: isWhole ? memberIds.filter((id) => !joined.has(id)) : [] };
}

export const createChannelChat = (title: string, description: string, login?: string): Promise<Chat | null> =>
  postForChat('/chats/channel', { title, description, login: login || undefined });

/** Creates a bot and opens the chat with it. */
export async function createBotAccount(name: string, username: string, description?: string): Promise<Chat | null> {
  const body = { name, username, description };
  const reply = asRecord(await socketApiRequest({ method: 'POST', path: '/bots', body }));
  return joinBot(asRecord(reply.bot));
}

/** Opens the chat with the user's bot of this name. Undefined if there is no such bot. */
export async function openOwnBot(username: string): Promise<Chat | null | undefined> {
  const { data } = await apiClient.get('/bots');
  const bot = recordsOf(listIn(data, 'bots')).find((one) => one.username === username);
  return bot && joinBot(bot);
}

async function joinBot(bot: Record<string, unknown>): Promise<Chat | null> {
  const chatId = bot.chatId ?? bot.chat_id;
  return chatId ? joinPublicChat(String(chatId)) : null;
}
