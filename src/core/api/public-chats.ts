/** Reads public groups and channels, also for people who are not signed in. Never uses the socket. */

import { type Moment, moment } from '../moment';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import type { PublicChat } from '../records/public-preview';
import { withChangesSince } from '../stores/chat-store';
import { asRecord, listIn } from '../text/values';
import { getApiBase } from '../connection/bases';
import { readMessage, readMessageList } from './read-messages';
import { describeBy, unwrapOnce } from './reply-body';
import { request, type Service } from './request';

export async function getPublicChatPreview(handleOrChatId: string): Promise<PublicChat> {
  return readPublicChat(await publicChatGet(publicChatPath(handleOrChatId)));
}

interface PublicMessagesPage {
  chat: PublicChat;
  messages: Message[];
  prevCursor: string | null;
  askedAt: Moment;
}

/** Reads a page of the history: the newest page, the page before a cursor, or the page around a message. */
export async function getPublicChatMessages(
  handleOrChatId: string,
  before?: string | null,
  around?: string | null,
): Promise<PublicMessagesPage> {
  const query = new URLSearchParams({ limit: '50' });
  if (before) query.set('before', before);
  if (around) query.set('around', around);
  const askedAt = moment();
  const reply = await publicChatGet(`${publicChatPath(handleOrChatId)}/messages?${query}`);
  const { prevCursor } = asRecord(reply);
  return {
    chat: readPublicChat(reply),
    messages: withChangesSince(askedAt, readMessageList(listIn(reply, 'messages', 'chat'))),
    prevCursor: prevCursor ? String(prevCursor) : null,
    askedAt,
  };
}

interface PublicMessagePreview {
  chat: PublicChat;
  message: Message;
  /** False if the visitor may not read the chat. */
  canOpen: boolean;
  robots: unknown;
}

export async function getPublicChannelMessagePreview(handle: string, messageId: string): Promise<PublicMessagePreview> {
  const reply = await publicChatGet(`${publicChatPath(handle)}/messages/${encodeURIComponent(messageId)}`);
  const { message, canOpen, robots } = asRecord(reply);
  return { chat: readPublicChat(reply), message: readMessage(message), canOpen: canOpen !== false, robots };
}

/**
 * The handle for reading the history publicly. Members also read public channels this way, but not public groups. It is the
 * chat's number: a login can change, and then belong to another chat.
 */
export function publicHistoryHandle(chat: Chat): string | null {
  const isPublicChannel = chat.kind === 'channel' && chat.privateAccess === false;
  return isPublicChannel ? chat.id : publicContextHandle(chat);
}

/** The handle for reading the messages around one message. Null for members. */
export function publicContextHandle(chat: Chat): string | null {
  const isOpenChat = (chat.kind === 'group' || chat.kind === 'channel') && !chat.privateAccess;
  return isOpenChat && chat.publicPreview && chat.isMember === false ? chat.id : null;
}

const PUBLIC_CHATS: Service = {
  base: getApiBase,
  timeoutMs: 30_000,
  readBody: (text) => JSON.parse(text),
  readResult: unwrapOnce,
  describeRefusal: describeBy('message'),
  onFailure: (error) => Object.assign(error, { data: unwrapOnce(error.response?.data) }),
};

/** The error of a refusal has the HTTP status and the body under `data`. */
const publicChatGet = async (path: string): Promise<unknown> =>
  (await request(PUBLIC_CHATS, 'GET', path, { cache: 'no-store', headers: { Accept: 'application/json' } })).data;

const publicChatPath = (handleOrChatId: string) => `/public/chats/${encodeURIComponent(handleOrChatId)}`;

const readPublicChat = (reply: unknown) => asRecord(asRecord(reply).chat) as unknown as PublicChat;
