/** How a message changes its chat. Pure rules, without a store. */

import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { isNumericId } from '../text/ids';
import { higherStatus } from '../text/message-status';
import { hasNewsSince, isNewer, lastTopLevelMessage, messagePreview, withChangedEnd, withMessages } from './chat-merge';
import { mergeMessage, mergeMessageLists, messageClientKey } from './message-merge';
import { sortMessages } from './message-order';

/** Whether the message is new and the last of its chat. Comments, older messages and known messages are not. */
export function isNews(chat: Chat, message: Message): boolean {
  // When the app starts, messages that failed earlier are added again.
  const isOldFailure = message.failed === true && hasNewsSince(chat, message);
  const isOlder = Boolean(message.parentMessageId) || isOldFailure || isNewer(chat.lastMessageId, message.id);
  return !isOlder && findCopy(chat.messages ?? [], message) === -1;
}

export function withNewMessage(chat: Chat, message: Message): Chat {
  const added = withReadMark(chat, message);
  const leavesArchive = message.from === 'them' && !chat.muted && !chat.autoArchive;
  return {
    ...chat,
    messages: sortMessages([...(chat.messages ?? []), added]),
    preview: added.text || added.caption || '',
    time: added.time,
    lastMessageId: added.id,
    lastMessageAt: added.rawTime,
    lastMessageFrom: added.from,
    lastMessageSenderId: added.authorId,
    lastMessageStatus: added.status,
    archived: chat.archived && !leavesArchive,
  };
}

export interface MessageNews {
  /** Whether the user has not seen the message yet. */
  isUnread: boolean;
  /** The chat record that came with the message. */
  chat?: Chat | null;
}

/** The fields of the chat's row after a message has arrived. */
export function rowAfterMessage(chat: Chat, message: Message, { isUnread, chat: sent }: MessageNews): Partial<Chat> {
  // The service's count covers all earlier messages, including those that this device has missed.
  const unread = isUnread ? (sent?.unread ?? chat.unread) + 1 : chat.unread;
  if (!sent || chat.lastMessageId !== message.id) return { unread };
  return {
    unread,
    preview: sent.preview || chat.preview,
    time: sent.time || chat.time,
    lastMessageFrom: sent.lastMessageFrom ?? chat.lastMessageFrom,
    lastMessageAt: sent.lastMessageAt ?? chat.lastMessageAt,
    lastMessageSenderId: sent.lastMessageSenderId ?? chat.lastMessageSenderId,
    lastMessageStatus: higherStatus(chat.lastMessageStatus, sent.lastMessageStatus ?? message.status),
  };
}

/** The chat with a message that is already known or not the newest. */
export function withKnownMessage(chat: Chat, messages: Message[], message: Message): Chat {
  const next = withReadMark(chat, message);
  const index = findCopy(messages, message);
  const known = messages[index];
  if (!known || message.parentMessageId) {
    const merged = mergeMessageLists(messages, [next]);
    return merged === messages ? chat : { ...chat, messages: merged };
  }
  const merged = mergeMessage(known, next);
  if (merged === known) return chat;
  const lastMessageId = chat.lastMessageId === known.id ? merged.id : chat.lastMessageId;
  return withMessages({ ...chat, lastMessageId }, replaceAt(messages, index, merged));
}

/**
 * What the service's new copy of a message tells, but not its status, which has rules of its own. The copy of a message
 * that was never edited brings only new marks: the sender's device may know its text and files better.
 */
export function editedFields({ status: _status, ...edited }: Message): Partial<Message> {
  const { reactions, poll, messageStatuses, important, importantAt } = edited;
  return edited.editedAt ? edited : { reactions, poll, messageStatuses, important, importantAt };
}

export function withReplacedMessage(chat: Chat, messages: Message[], oldId: string, message: Message): Chat {
  const oldIndex = indexOfMessage(messages, oldId);
  const isEdit = oldId === message.id;
  if (isEdit && oldIndex === -1) return withEditedLast(chat, message);

  const next = mergeMessage(messages[oldIndex], withReadMark(chat, message));
  const isLast = [oldId, message.id].some((id) => id === messages.at(-1)?.id || id === chat.lastMessageId);
  const replaced = replaceMessageIn(messages, oldIndex, next);
  return isLast || oldIndex === -1 ? withChangedEnd(chat, replaced) : { ...chat, messages: replaced };
}

/** The event with the service's copy may arrive before the sender gets its answer. */
function replaceMessageIn(messages: Message[], oldIndex: number, next: Message): Message[] {
  const copyIndex = indexOfMessage(messages, next.id);
  if (copyIndex !== -1 && copyIndex !== oldIndex) {
    const withCopy = replaceAt(messages, copyIndex, mergeMessage(messages[copyIndex], next));
    return withCopy.filter((_message, index) => index !== oldIndex);
  }
  return oldIndex === -1 ? sortMessages([...messages, next]) : replaceAt(messages, oldIndex, next);
}

/** If the edited message is not loaded, only the chat's row changes. */
function withEditedLast(chat: Chat, message: Message): Chat {
  const preview = messagePreview(message);
  return chat.lastMessageId === message.id && chat.preview !== preview ? { ...chat, preview } : chat;
}

export function withStatus(chat: Chat, messages: Message[], messageId: string, status: Message['status']): Chat {
  const index = indexOfMessage(messages, messageId);
  const message = messages[index];
  const isLast = chat.lastMessageId === messageId;
  if (!message && !isLast) return chat;
  return {
    ...chat,
    ...(message && {
      messages: replaceAt(messages, index, { ...message, status: higherStatus(message.status, status) }),
    }),
    ...(isLast && { lastMessageStatus: higherStatus(chat.lastMessageStatus, status) }),
  };
}

/** The chat after the other person has read all messages up to `readUpToId`. */
export function withPeerRead(chat: Chat, readUpToId: string | number, ownUserId: string | null): Chat {
  const mark = Number(readUpToId);
  if (!(mark > 0)) return chat;
  const marked = { ...chat, peerReadUpToId: Math.max(chat.peerReadUpToId ?? 0, mark) };
  const messages = chat.messages?.map((message) => withReadMark(marked, message));
  const hasChanges = messages?.some((message, index) => message !== chat.messages?.[index]) ?? false;
  const lastMessageStatus = readLastStatus(marked, messages ?? [], ownUserId);
  const isSame =
    !hasChanges && lastMessageStatus === chat.lastMessageStatus && marked.peerReadUpToId === chat.peerReadUpToId;
  return isSame ? chat : { ...marked, lastMessageStatus, messages: hasChanges ? messages : chat.messages };
}

function readLastStatus(chat: Chat, messages: Message[], ownUserId: string | null): Message['status'] {
  const { lastMessageId, lastMessageFrom, lastMessageSenderId, lastMessageStatus } = chat;
  const last = lastTopLevelMessage(messages);
  const loaded = last?.id === lastMessageId ? last : undefined;
  const isKnownSender = lastMessageSenderId !== undefined && lastMessageSenderId === ownUserId;
  const isMine = (loaded?.from ?? lastMessageFrom) === 'me' || (!lastMessageFrom && isKnownSender);
  if (!isMine) return lastMessageStatus;
  return isReadByPeer(chat, lastMessageId) ? 'read' : higherStatus(lastMessageStatus, loaded?.status);
}

/**
 * The other person may have read a message before this copy of it arrived. The mark is about posts and says nothing of
 * their comments.
 */
function withReadMark(chat: Chat, message: Message): Message {
  const isUnread = message.from === 'me' && !message.parentMessageId && message.status !== 'read';
  return isUnread && isReadByPeer(chat, message.id) ? { ...message, status: 'read' } : message;
}

const isReadByPeer = ({ peerReadUpToId = 0 }: Chat, id: string | undefined): boolean =>
  isNumericId(id) && Number(id) <= peerReadUpToId;

export const indexOfMessage = (messages: readonly Message[], messageId: string): number =>
  messages.findLastIndex(({ id }) => id === messageId);

function findCopy(messages: readonly Message[], { id, clientId }: Message): number {
  return messages.findLastIndex(
    (message) => message.id === id || (clientId !== undefined && clientId === messageClientKey(message)),
  );
}

export function replaceAt(messages: readonly Message[], index: number, message: Message): Message[] {
  const replaced = messages.slice();
  replaced[index] = message;
  return replaced;
}
