/** How a chat's record from the service meets the one that is known. Pure rules, without a store. */

import type { Chat, LastMessageSummary } from '../records/chat';
import type { Message } from '../records/message';
import { compareMessageIds, isNumericId } from '../text/ids';
import { attachmentPreviewLabel } from '../text/kind-labels';
import { higherStatus } from '../text/message-status';
import { previewText } from '../text/preview-text';
import { isLocalOnlyMessage } from './message-merge';

/** The newest message that is no comment. */
export const lastTopLevelMessage = (messages: readonly Message[] = []): Message | undefined =>
  messages.findLast(({ parentMessageId }) => !parentMessageId);

/** One line for a message: what it says, else what is attached to it. */
export function messagePreview({ text, caption, kind, poll, attachments = [] }: Message): string {
  if (poll && !text) return `📊 ${poll.question}`;
  const attachedKind = attachments[0]?.kind ?? (kind === 'text' ? undefined : kind);
  return text || caption || attachmentPreviewLabel(attachedKind, attachments.length);
}

/** What the chat list shows of these messages; the empty preview makes it read the last one itself. */
export function lastMessageSummary(messages: readonly Message[]): LastMessageSummary {
  const last = lastTopLevelMessage(messages);
  return {
    preview: '',
    time: last?.time ?? '',
    lastMessageId: last?.id,
    lastMessageAt: last?.rawTime,
    lastMessageFrom: last?.from,
    lastMessageSenderId: undefined,
    lastMessageStatus: last?.from === 'me' ? last.status : undefined,
  };
}

/** The chat with these messages. Its summary follows them when they end with its last message. */
export function withMessages(chat: Chat, messages: Message[]): Chat {
  const last = lastTopLevelMessage(messages);
  const endsWithLast = last && (!chat.lastMessageId || chat.lastMessageId === last.id);
  if (!endsWithLast) return { ...chat, messages };
  const summary = lastMessageSummary(messages);
  // Messages from the cache may be behind what the list already tells.
  const lastMessageStatus =
    summary.lastMessageStatus && higherStatus(chat.lastMessageStatus, summary.lastMessageStatus);
  return { ...chat, messages, ...summary, lastMessageStatus };
}

/** The same after a change at the end of the messages, unless the chat has a newer one that is not loaded. */
export function withChangedEnd(chat: Chat, messages: Message[]): Chat {
  const last = lastTopLevelMessage(messages);
  const hasNewer = last && isNewer(chat.lastMessageId, last.id);
  return { ...chat, messages, ...(!hasNewer && lastMessageSummary(messages)) };
}

const PREVIEW_LENGTH = 64;

/** The chat without its messages. The preview that the list reads from them comes along. */
export function withoutMessages(chat: Chat): Chat {
  if (!chat.messages) return chat;
  const { messages, ...rest } = chat;
  const last = lastTopLevelMessage(messages);
  const isLastMessage = last && (!chat.lastMessageId || chat.lastMessageId === last.id);
  if (chat.preview || !isLastMessage) return rest;
  return { ...rest, preview: previewText(messagePreview(last), PREVIEW_LENGTH) };
}

/** Whether both ids are the service's and the first is the newer. */
export const isNewer = (id: string | undefined, other: string | undefined): boolean =>
  id !== undefined && other !== undefined && isNumericId(id) && isNumericId(other) && compareMessageIds(id, other) > 0;

/** Whether the first time is known to be the later one. */
const isLater = (time: string | undefined, other: string | undefined): boolean =>
  Date.parse(time ?? '') > Date.parse(other ?? '');

/** The incoming record, completed by what this device knows better. */
export function mergeChatRecord(known: Chat | undefined, incoming: Chat): Chat {
  const messages = withoutSuperseded(incoming);
  if (!known) return messages === incoming.messages ? incoming : { ...incoming, messages };
  return {
    ...incoming,
    messages,
    ...mergeSummary(known, incoming),
    ...keepMembership(known, incoming),
    peerReadUpToId: Math.max(known.peerReadUpToId ?? 0, incoming.peerReadUpToId ?? 0) || undefined,
  };
}

/**
 * The service's list record of a chat whose last message was deleted, or whose history was cleared, since this device
 * last heard of it. Without this, an older last message would look like an older record.
 */
export function withDeletedEnd(known: Chat, listed: Chat): Chat {
  const { lastMessageId: goneId } = known;
  const isEmptied = !listed.lastMessageId && !listed.lastMessageAt && !listed.preview;
  if (!isNumericId(goneId) || !(isEmptied || isNewer(goneId, listed.lastMessageId))) return listed;
  const messages = known.messages?.filter(
    ({ id, parentMessageId }) => parentMessageId || !isAfterEnd(id, listed.lastMessageId),
  );
  return { ...listed, messages, lastMessageSupersedesId: goneId };
}

/** Whether a message of the service comes after the chat's last one; without a last one, all do. */
export const isAfterEnd = (id: string, lastId: string | undefined): boolean =>
  isNumericId(id) && (lastId === undefined || isNewer(id, lastId));

function withoutSuperseded({ messages, lastMessageSupersedesId: deletedId }: Chat): Message[] | undefined {
  const holdsDeleted = deletedId && messages?.some(({ id }) => id === deletedId);
  return holdsDeleted ? messages?.filter(({ id }) => id !== deletedId) : messages;
}

function mergeSummary(known: Chat, incoming: Chat): Partial<Chat> {
  if (isOlderThanKnown(known, incoming)) return summaryOf(known);
  const { lastMessageId, lastMessageSupersedesId } = incoming;
  if (lastMessageId !== known.lastMessageId && (lastMessageId || lastMessageSupersedesId)) return {};
  return {
    lastMessageId: lastMessageId ?? known.lastMessageId,
    lastMessageStatus: higherStatus(known.lastMessageStatus, incoming.lastMessageStatus),
    lastMessageAt: incoming.lastMessageAt ?? known.lastMessageAt,
    lastMessageFrom: incoming.lastMessageFrom ?? known.lastMessageFrom,
    lastMessageSenderId: incoming.lastMessageSenderId ?? known.lastMessageSenderId,
  };
}

const summaryOf = (chat: Chat): LastMessageSummary => ({
  preview: chat.preview,
  time: chat.time,
  lastMessageId: chat.lastMessageId,
  lastMessageAt: chat.lastMessageAt,
  lastMessageFrom: chat.lastMessageFrom,
  lastMessageSenderId: chat.lastMessageSenderId,
  lastMessageStatus: chat.lastMessageStatus,
});

/** Whether the chat has messages that came after one was written which the service does not know. */
export const hasNewsSince = ({ lastMessageId, lastMessageAt }: Chat, { writtenAfterId, rawTime }: Message): boolean =>
  writtenAfterId ? isNewer(lastMessageId, writtenAfterId) : isLater(lastMessageAt, rawTime);

/** A record made before the newest loaded message arrived must not take the chat's row back in time. */
function isOlderThanKnown(known: Chat, incoming: Chat): boolean {
  const { lastMessageId: knownId } = known;
  const last = known.messages?.findLast(({ id }) => id === knownId);
  if (!last || last.parentMessageId || incoming.lastMessageSupersedesId === knownId) return false;
  // Of an unsent message the service knows nothing.
  if (isLocalOnlyMessage(last)) return !hasNewsSince(incoming, last);
  return isNewer(knownId, incoming.lastMessageId);
}

/** A preview for visitors says nothing about somebody who is known to belong to the chat. */
function keepMembership(known: Chat, incoming: Chat): Partial<Chat> {
  const isForVisitors = incoming.publicPreview && incoming.isMember === false;
  return known.isMember && isForVisitors ? { isMember: true, publicPreview: false, myRole: known.myRole } : {};
}
