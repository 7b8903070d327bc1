/** Combines a chat's record from the service with the known one. Pure rules, without a store. */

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

/** One line for a message: its text, or a label for its attachments. */
export function messagePreview({ text, caption, kind, poll, attachments = [] }: Message): string {
  if (poll && !text) return `📊 ${poll.question}`;
  const attachedKind = attachments[0]?.kind ?? (kind === 'text' ? undefined : kind);
  return text || caption || attachmentPreviewLabel(attachedKind, attachments.length);
}

/** The summary of these messages. With an empty preview, the list reads the text from the last message. */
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

/** The chat with these messages. If they contain its last message, its summary follows from them. */
export function withMessages(chat: Chat, messages: Message[]): Chat {
  const last = lastTopLevelMessage(messages);
  // After a restart, the list comes from the service, which knows nothing of unsent messages.
  const isUnsent = last && isLocalOnlyMessage(last) && !hasNewsSince(chat, last);
  const endsWithLast = last && (isUnsent || !chat.lastMessageId || chat.lastMessageId === last.id);
  if (!endsWithLast) return { ...chat, messages };
  const summary = lastMessageSummary(messages);
  // The chat list may know a later status than cached messages, but not of an unsent one.
  if (isUnsent || !summary.lastMessageStatus) return { ...chat, messages, ...summary };
  const lastMessageStatus = higherStatus(chat.lastMessageStatus, summary.lastMessageStatus);
  return { ...chat, messages, ...summary, lastMessageStatus };
}

/** Like `withMessages`, after the last messages have changed. The summary stays if a newer message is not loaded. */
export function withChangedEnd(chat: Chat, messages: Message[]): Chat {
  const last = lastTopLevelMessage(messages);
  const hasNewer = last && isNewer(chat.lastMessageId, last.id);
  return { ...chat, messages, ...(!hasNewer && lastMessageSummary(messages)) };
}

const PREVIEW_LENGTH = 64;

/** The chat without its messages, but with the preview that the list has read from them. */
export function withoutMessages(chat: Chat): Chat {
  if (!chat.messages) return chat;
  const { messages, ...rest } = chat;
  const last = lastTopLevelMessage(messages);
  const isLastMessage = last && (!chat.lastMessageId || chat.lastMessageId === last.id);
  if (chat.preview || !isLastMessage) return rest;
  return { ...rest, preview: previewText(messagePreview(last), PREVIEW_LENGTH) };
}

/** Whether both are ids of the service and the first is newer. */
export const isNewer = (id: string | undefined, other: string | undefined): boolean =>
  id !== undefined && other !== undefined && isNumericId(id) && isNumericId(other) && compareMessageIds(id, other) > 0;

/** Whether both times are known and the first is later. */
const isLater = (time: string | undefined, other: string | undefined): boolean =>
  Date.parse(time ?? '') > Date.parse(other ?? '');

/** The incoming record, with the fields that this device knows better. */
export function mergeChatRecord(known: Chat | undefined, incoming: Chat): Chat {
  const messages = withoutSuperseded(incoming);
  if (!known) return messages === incoming.messages ? incoming : { ...incoming, messages };
  return {
    ...incoming,
    messages,
    ...mergeSummary(known, incoming),
    ...keepMembership(known, incoming),
    peerReadUpToId: Math.max(known.peerReadUpToId ?? 0, incoming.peerReadUpToId ?? 0) || undefined,
    lastReadMessageId: Math.max(known.lastReadMessageId ?? 0, incoming.lastReadMessageId ?? 0) || null,
  };
}

/**
 * Marks a listed chat whose last message was deleted, or whose history was cleared, since this device last heard of it.
 * Without the mark, the record would look outdated because its last message is older.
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

/** Whether a message of the service is newer than the chat's last one. In an empty chat, every message is. */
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

/** Whether the chat has received messages after this unsent one was written. */
export const hasNewsSince = ({ lastMessageId, lastMessageAt }: Chat, { writtenAfterId, rawTime }: Message): boolean =>
  writtenAfterId ? isNewer(lastMessageId, writtenAfterId) : isLater(lastMessageAt, rawTime);

/** Whether the record is older than the newest loaded message. Such a record must not change the chat's row. */
function isOlderThanKnown(known: Chat, incoming: Chat): boolean {
  const { lastMessageId: knownId } = known;
  const last = known.messages?.findLast(({ id }) => id === knownId);
  if (!last || last.parentMessageId || incoming.lastMessageSupersedesId === knownId) return false;
  // The service has no record of unsent messages, so their ids cannot be compared.
  if (isLocalOnlyMessage(last)) return !hasNewsSince(incoming, last);
  return isNewer(knownId, incoming.lastMessageId);
}

/** A preview for visitors does not end the membership of a known member. */
function keepMembership(known: Chat, incoming: Chat): Partial<Chat> {
  const isForVisitors = incoming.publicPreview && incoming.isMember === false;
  return known.isMember && isForVisitors ? { isMember: true, publicPreview: false, myRole: known.myRole } : {};
}
