/** Requests of the open chat, except those for its pages of messages. */

import { apiClient } from '../core/api/api-client';
import { apiFetch } from '../core/api/api-fetch';
import { readChat, upToDate } from '../core/api/chats-api';
import type { DeleteScope } from '../core/api/message-deletion';
import type { MessagesPage } from '../core/api/message-pages';
import { chatPath } from '../core/api/paths';
import { readMessageList } from '../core/api/read-messages';
import { socketApiRequest } from '../core/api/socket-request';
import { moment } from '../core/moment';
import type { Chat } from '../core/records/chat';
import type { Message } from '../core/records/message';
import { prepareMessages } from '../core/secret/prepare-messages';
import { withChangesSince } from '../core/stores/chat-store';
import { asRecord, firstOf, listIn, recordsOf, toText } from '../core/text/values';
import { readShownName } from '../core/text/shown-name';

/** The newest comments on a channel post. The count is null when the service does not tell it. */
export async function fetchComments(postId: string): Promise<{ page: MessagesPage; commentCount: number | null }> {
  const path = `/messages/${encodeURIComponent(postId)}/comments?limit=100`;
  const askedAt = moment();
  const reply = asRecord(await socketApiRequest({ path, fallbackOnSocketFailure: true }));
  const count = Number(reply.commentCount ?? Number.NaN);
  return {
    page: {
      messages: withChangesSince(askedAt, readMessageList(reply.messages ?? [])),
      prevCursor: reply.prevCursor ? String(reply.prevCursor) : null,
      askedAt,
    },
    commentCount: Number.isFinite(count) ? count : null,
  };
}

/** The state of the files that the service is still processing, one record for each file. */
export async function fetchMediaStatus(
  chatId: string,
  messageIds: readonly string[],
  signal: AbortSignal,
): Promise<Record<string, unknown>[]> {
  const body = JSON.stringify({ messageIds });
  const path = chatPath(chatId, 'media-status');
  const reply = await apiFetch(path, { method: 'POST', cache: 'no-store', body, signal });
  return recordsOf(asRecord(reply).attachments);
}

/** Counts posts as viewed. Returns false when the service does not count views in this channel. */
export async function reportChannelViews(channelId: string, messageIds: readonly string[]): Promise<boolean> {
  const { data } = await apiClient.post(`/channels/${encodeURIComponent(channelId)}/views`, { messageIds });
  return asRecord(data).trackingAvailable !== false;
}

/** Returns the chat and its new list of pins. */
export async function setMessagePinned(
  chatId: string,
  messageId: string,
  pin: { pinned: boolean; scope: DeleteScope },
): Promise<Chat | null> {
  const path = chatPath(chatId, 'pins', messageId);
  return upToDate(socketApiRequest({ method: 'POST', path, body: pin }).then(readChat));
}

/** The answer is the message with its mark. */
export async function markMessageImportant(
  chatId: string,
  messageId: string,
  mark: { important: boolean; scope: DeleteScope },
): Promise<void> {
  await socketApiRequest({ method: 'POST', path: chatPath(chatId, 'important', messageId), body: mark });
}

/** Sets or clears the user's own mark. */
export async function setMessageStatus(messageId: string, statusId: string, active: boolean): Promise<void> {
  const path = `/messages/${encodeURIComponent(messageId)}/statuses/${encodeURIComponent(statusId)}`;
  await socketApiRequest({ method: 'POST', path, body: { active } });
}

interface MessageReader {
  id: string;
  name: string;
  avatar?: string;
}

/** Who has read a message. People who hide this are left out. */
export async function fetchReaders(chatId: string, messageId: string): Promise<MessageReader[]> {
  const { seenBy } = asRecord(await socketApiRequest({ path: chatPath(chatId, 'messages', messageId, 'seen') }));
  return recordsOf(seenBy).map((reader) => ({
    id: String(reader.id),
    name: readShownName(firstOf(reader, 'name', 'username')) ?? 'Пользователь',
    avatar: toText(reader.avatar),
  }));
}

/** The readers of a message and the reactions to it. */
export interface MessageAudience {
  readers: AudiencePerson[];
  /** Grouped by reaction, in the order in which the reactions were first used. */
  reactions: { reaction: string; users: AudiencePerson[] }[];
}

export interface AudiencePerson {
  id: string;
  username?: string;
  login?: string;
  avatar?: string;
  readAt?: string;
}

/** Who has read a message and who has reacted to it. Readers who hide this are left out. */
export async function fetchAudience(chatId: string, messageId: string): Promise<MessageAudience> {
  const reply = asRecord(await socketApiRequest({ path: chatPath(chatId, 'messages', messageId, 'audience') }));
  return {
    readers: readPeople(reply.readers),
    reactions: recordsOf(reply.reactions).map(({ reaction, users }) => ({
      reaction: toText(reaction) ?? '',
      users: readPeople(users),
    })),
  };
}

const readPeople = (list: unknown): AudiencePerson[] =>
  recordsOf(list).map(({ id, username, login, avatar, readAt }) => ({
    id: String(id),
    username: readShownName(username),
    login: toText(login),
    avatar: toText(avatar),
    readAt: toText(readAt),
  }));

/** The messages that the user has marked as important. */
export const fetchImportantMessages = (chatId: string): Promise<Message[]> => readSideList(chatId, 'important');

/** The user's scheduled messages. */
export const fetchScheduledMessages = (chatId: string): Promise<Message[]> => readSideList(chatId, 'scheduled');

async function readSideList(chatId: string, name: 'important' | 'scheduled'): Promise<Message[]> {
  const reply = await socketApiRequest({ path: chatPath(chatId, name) });
  const messages = readMessageList(listIn(reply, 'messages') ?? []);
  return prepareMessages(chatId, messages);
}

/** How many scheduled messages the user has in a chat. */
export async function countScheduled(chatId: string): Promise<number> {
  return recordsOf(listIn(await socketApiRequest({ path: chatPath(chatId, 'scheduled') }), 'messages')).length;
}

/** Tells a search engine about a post. Returns false when the search engine already knew of it. */
export async function submitForSearch(messageId: string): Promise<boolean> {
  const path = `/messages/${encodeURIComponent(messageId)}/search-index`;
  const reply = await socketApiRequest({ method: 'POST', path, fallbackOnSocketFailure: true });
  return asRecord(reply).duplicate !== true;
}
