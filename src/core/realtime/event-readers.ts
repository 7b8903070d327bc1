/** Reads socket events about messages. The result is empty when an event lacks necessary details. */

import type { Message } from '../records/message';
import { transformMessage } from '../records/transform-message';
import { transformPoll } from '../records/transform-poll';
import { asRecord, firstOf, toNumber, toText } from '../text/values';

type Payload = Record<string, unknown>;

export interface MessageEvent {
  chatId: string;
  message: Message;
  /** Only for comments. */
  parentMessageId: string;
  /** The new number of comments of the parent post. */
  parentCommentCount?: number;
  /** The chat record that came with a new message. */
  chatRecord?: Payload;
}

export function readMessageEvent(payload: unknown, userId: string | null): MessageEvent | null {
  const event = asRecord(payload);
  const record = { ...event, ...asRecord(event.message) };
  const chatId = readId(record, ...CHAT_ID);
  if (!chatId || !readId(record, 'id')) return null;

  const message = transformMessage(record, userId);
  const poll = message.poll ?? transformPoll(event.poll) ?? undefined;
  return {
    chatId,
    message: { ...message, poll },
    ...readParent(record),
    chatRecord: event.chat ? asRecord(event.chat) : undefined,
  };
}

interface DeleteEvent {
  chatId: string;
  messageId: string;
  parentMessageId: string;
  parentCommentCount?: number;
  /** Deleted for this user only. The comment count of the post stays the same. */
  deletedForMe: boolean;
}

export function readDeleteEvent(payload: unknown): DeleteEvent | null {
  const event = asRecord(payload);
  if (event.operation && event.operation !== 'delete') return null;
  const record = event.message ? asRecord(event.message) : event;
  const chatId = readId(record, ...CHAT_ID) || readId(event, 'chatId');
  const messageId = readId(record, 'id') || readId(event, 'messageId', 'message_id');
  if (!chatId || !messageId) return null;
  return {
    chatId,
    messageId,
    ...readParent(record),
    deletedForMe: Boolean(firstOf(record, 'deletedForMe', 'deleted_for_me')),
  };
}

interface ReadEvent {
  chatId: string;
  /** Empty when the event does not name the reader. */
  readerId: string;
  /** The last message read; 0 when unknown. */
  messageId: number;
  /** Sent only to the reader's own devices. */
  unreadCount: number;
}

export function readReadEvent(payload: unknown): ReadEvent | null {
  const event = asRecord(payload);
  const chatId = readId(event, ...CHAT_ID);
  if (!chatId) return null;
  return {
    chatId,
    readerId: readId(event, 'userId', 'user_id', 'readerId', 'reader_id', 'memberId', 'member_id'),
    messageId: toNumber(firstOf(event, ...READ_UP_TO)),
    unreadCount: toNumber(event.unreadCount),
  };
}

const READ_UP_TO = [
  'messageId',
  'message_id',
  'lastReadMessageId',
  'last_read_message_id',
  'uptoMessageId',
  'upto_message_id',
];

/** The names under which events carry the id of their chat. */
export const CHAT_ID = ['chatId', 'chat_id'];

/** The first id under these names, as text. Empty when there is none. */
export const readId = (event: Payload, ...keys: string[]): string => toText(firstOf(event, ...keys)) ?? '';

/** The chat of any event about a chat or its messages. */
export function readEventChatId(payload: unknown): string {
  const event = asRecord(payload);
  const chatId = readId({ ...event, ...asRecord(event.message) }, ...CHAT_ID);
  return chatId || readId(asRecord(event.chat), 'id') || readId(event, 'id');
}

function readParent(record: Payload): Pick<MessageEvent, 'parentMessageId' | 'parentCommentCount'> {
  const count = firstOf(record, 'parentCommentCount', 'parent_comment_count');
  return {
    parentMessageId: readId(record, 'parentMessageId', 'parent_message_id'),
    parentCommentCount: Number.isFinite(Number(count ?? NaN)) ? Math.max(0, Number(count)) : undefined,
  };
}
