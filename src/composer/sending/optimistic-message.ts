/** Shows the user's own message until the service answers. It already looks as it will after that. */

import { knownTopicFor } from '../../chats/topics-api';
import { attachmentKindOf, type MessageKind } from '../../core/message-kinds';
import type { Attachment, Message, ReplyInfo } from '../../core/records/message';
import { transformMessage } from '../../core/records/transform-message';
import { useAuthStore } from '../../core/stores/auth-store';
import { findChat, findMessage, messagesOf } from '../../core/stores/chat-store';
import { newestMessageId } from '../../core/text/ids';
import type { OutboxEntry } from './outbox';

/** The message for an outbox entry, in the state of being sent. */
export function buildOptimisticMessage(entry: OutboxEntry): Message {
  const { clientId, chatId, text, attachments, opts = {}, myId } = entry;
  const record = {
    id: clientId,
    clientId,
    body: text,
    attachments,
    createdAt: entry.writtenAt ?? new Date().toISOString(),
    mediaGroupId: mediaGroupIdOf(entry),
    topicId: knownTopicFor(chatId, opts),
    parentMessageId: opts.parentMessageId || undefined,
    linkPreviewDisabled: opts.linkPreviewDisabled,
    senderId: myId,
    sender: useAuthStore.getState().user,
    ...describePost(entry),
  };
  return {
    ...transformMessage(record, myId),
    from: 'me',
    status: 'sent',
    replyTo: describeReply(entry),
    writtenAfterId: entry.writtenAfterId,
    pending: true,
    failed: false,
    uploadStatus: attachments.some(({ uploadId }) => uploadId) ? 'queued' : undefined,
  };
}

/** The newest message of a chat on the service, as far as this device knows. */
export function newestIdIn(chatId: string): string {
  const last = { id: findChat(chatId)?.lastMessageId ?? '' };
  return newestMessageId([...messagesOf(chatId), last]) ?? '0';
}

/** Several files in one message form an album. Its id begins with its layout. */
export function mediaGroupIdOf({ clientId, attachments, useGroup, mediaLayout }: OutboxEntry): string | undefined {
  if (!useGroup || attachments.length < 2) return undefined;
  return `${mediaLayout === 'grid' ? 'grid' : 'slider'}:${clientId}`;
}

/** The kind of message for a single file, as the service expects it. */
export function wireKindOf(file: Pick<Attachment, 'kind'>): MessageKind {
  const kind = attachmentKindOf(file.kind);
  return kind === 'music' || kind === 'audio' ? 'voice' : kind;
}

/** Posts of a channel appear under the channel's name. */
function describePost({ chatId, opts }: OutboxEntry) {
  const chat = findChat(chatId);
  if (chat?.kind !== 'channel' || opts?.parentMessageId) return {};
  const { id, name, avatar, commentsEnabled } = chat;
  return { senderChannel: { id, name, avatar }, commentsEnabled, views: 0 };
}

function describeReply({ chatId, replyToId, opts }: OutboxEntry): ReplyInfo | undefined {
  if (!replyToId) return undefined;
  const answered = findMessage(chatId, replyToId);
  return {
    id: replyToId,
    text: answered?.poll && !answered.text ? `📊 ${answered.poll.question}` : (answered?.text ?? ''),
    author: answered?.author,
    kind: answered?.poll ? 'poll' : (answered?.attachments?.[0]?.kind ?? 'text'),
    quote: opts?.replyQuote,
  };
}
