/** Requests that change, find or forward messages. */

import type { Attachment, Message } from '../records/message';
import type { Chat } from '../records/chat';
import { isNumericId } from '../text/ids';
import { asRecord, isRecord } from '../text/values';
import { apiFetch } from './api-fetch';
import { readChat, upToDate } from './chats-api';
import { invalidateMessagesCache } from './message-pages';
import { chatPath } from './paths';
import { readMessage } from './read-messages';
import { socketApiRequest } from './socket-request';

/** Replaces the text. Attachments given here are added to those of the message. */
export async function editMessage(messageId: string, text: string, attachments?: Attachment[]): Promise<Message> {
  const path = `/messages/${encodeURIComponent(messageId)}`;
  return readChangedMessage(await socketApiRequest({ method: 'PATCH', path, body: { body: text, attachments } }));
}

/** Sets or takes back the user's reaction. Does nothing for a message that was not sent yet. */
export async function addReaction(messageId: string, reaction: string): Promise<Message | null> {
  if (!isNumericId(messageId)) return null;
  const path = `/messages/${messageId}/reactions`;
  return readChangedMessage(await socketApiRequest({ method: 'POST', path, body: { reaction } }));
}

export interface ChatSearchHit {
  id: string;
  text: string;
  author: string | null;
  createdAt: string | null;
}

/** The messages of a chat that contain the text, newest first. */
export async function searchInChat(chatId: string, query: string): Promise<ChatSearchHit[]> {
  const path = `${chatPath(chatId, 'messages', 'search')}?q=${encodeURIComponent(query)}&limit=100`;
  const { results } = asRecord(await socketApiRequest({ path }));
  if (!Array.isArray(results)) return [];
  return results.map((result) => {
    const { id, text, author, createdAt } = asRecord(result);
    return {
      id: String(id),
      text: typeof text === 'string' ? text : '',
      author: typeof author === 'string' ? author : null,
      createdAt: typeof createdAt === 'string' ? createdAt : null,
    };
  });
}

/** Copies messages into another chat. With `hideSender`, nobody sees who wrote them. */
export async function forwardMessages(
  targetChatId: string,
  messageIds: readonly string[],
  hideSender = false,
): Promise<{ messages: Message[]; chat: Chat | null }> {
  const body = {
    targetChatId: Number(targetChatId),
    messageIds: messageIds.map(Number).filter(Number.isSafeInteger),
    hideSender,
  };
  const answer = apiFetch('/messages/forward', { method: 'POST', body: JSON.stringify(body) }).then(asRecord);
  const [{ messages }, chat] = await Promise.all([answer, upToDate(answer.then((reply) => readChat(reply.chat)))]);
  invalidateMessagesCache(targetChatId);
  if (!Array.isArray(messages)) throw new Error('Сервер не подтвердил пересылку');
  return { messages: messages.map(readMessage), chat };
}

/** Finds the message record in a reply, at any of its possible places. Null when the reply has none. */
export function unwrapMessageReply(reply: unknown): Record<string, unknown> | null {
  const record = asRecord(reply);
  const data = asRecord(record.data);
  const candidates = [record.message, data.message, looksLikeMessage(data) && data, looksLikeMessage(record) && record];
  return candidates.find(isRecord) ?? null;
}

const looksLikeMessage = ({ id, body, attachments }: Record<string, unknown>): boolean =>
  [id, body, attachments].some((value) => value !== undefined && value !== null);

function readChangedMessage(reply: unknown): Message {
  const record = unwrapMessageReply(reply);
  if (!record) throw new Error('Сервер не подтвердил изменение сообщения');
  const chatId = record.chatId ?? record.chat_id;
  invalidateMessagesCache(chatId ? String(chatId) : null);
  return readMessage(record);
}
