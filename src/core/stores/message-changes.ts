/** What one message changes in its chat. Pure rules, without a store. */

import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { isNumericId } from '../text/ids';
import { higherStatus } from '../text/message-status';
import { hasNewsSince, isNewer, lastTopLevelMessage, messagePreview, withChangedEnd, withMessages } from './chat-merge';
import { keepOwnStatus, mergeMessage, mergeMessageLists, messageClientKey } from './message-merge';
import { sortMessages } from './message-order';

/** Whether a message is new and the chat's last; not a comment, an older one or another copy of a known one. */
export function isNews(chat: Chat, message: Message): boolean {
  // One that failed some time ago comes back when the app starts.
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
  /** Nobody has seen the message yet. */
  isUnread: boolean;
  /** The chat as the service describes it along with the message. */
  chat?: Chat | null;
}

/** What the chat's row shows after a message has arrived. */
export function rowAfterMessage(chat: Chat, message: Message, { isUnread, chat: sent }: MessageNews): Partial<Chat> {
  // The service counts what came before this message, also what this device has missed.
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

/** The chat with a message that is not its newest, or that it has in another copy. */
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

export function withReplacedMessage(chat: Chat, messages: Message[], oldId: string, message: Message): Chat {
  const oldIndex = indexOfMessage(messages, oldId);
  const isEdit = oldId === message.id;
  if (isEdit && oldIndex === -1) return withEditedLast(chat, message);

  const next = keepOwnStatus(messages[oldIndex], withReadMark(chat, message));
  const isLast = [oldId, message.id].some((id) => id === messages.at(-1)?.id || id === chat.lastMessageId);
  const replaced = replaceMessageIn(messages, oldIndex, next);
  return isLast || oldIndex === -1 ? withChangedEnd(chat, replaced) : { ...chat, messages: replaced };
}

/** The event with the service's copy may have come before the answer to the sender. */
function replaceMessageIn(messages: Message[], oldIndex: number, next: Message): Message[] {
  const copyIndex = indexOfMessage(messages, next.id);
  if (copyIndex !== -1 && copyIndex !== oldIndex) {
    const withCopy = replaceAt(messages, copyIndex, keepOwnStatus(messages[copyIndex], next));
    return withCopy.filter((_message, index) => index !== oldIndex);
  }
  return oldIndex === -1 ? sortMessages([...messages, next]) : replaceAt(messages, oldIndex, next);
}

/** An edited message that is not loaded matters to the chat's row alone. */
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

/** The chat after the other side has read everything up to a message. */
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

/** An own message that the other side had read before this copy of it arrived. */
function withReadMark(chat: Chat, message: Message): Message {
  const isUnread = message.from === 'me' && message.status !== 'read';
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
