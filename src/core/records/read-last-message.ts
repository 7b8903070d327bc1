/*
 * Condenses a raw last message into the summary that transformChat copies field by field onto a
 * chat. A value that is no record, or one marked as deleted, ends early with the shared empty
 * summary. Otherwise small readers work out the preview, the direction and the sender from the
 * same record, independently of each other, while the time label and status come from text
 * helpers.
 */
import { attachmentPreviewLabel } from '../text/kind-labels';
import { deriveMessageStatus } from '../text/message-status';
import { readWrittenText } from '../text/repair-encoding';
import { chatListTimeLabel } from '../text/times';
import { asRecord, firstOf, firstTruthyOf, isRecord, toText } from '../text/values';
import type { LastMessageSummary } from './chat';
import type { MessageDirection } from './message';

/**
 * One shared object is returned for each chat without a last message, so a caller must not change
 * it.
 */
export const NO_LAST_MESSAGE: LastMessageSummary = {
  preview: '',
  time: '',
  lastMessageId: undefined,
  lastMessageAt: undefined,
  lastMessageFrom: undefined,
  lastMessageSenderId: undefined,
  lastMessageStatus: undefined,
};

/** Reads the last message from a chat's record. A deleted message counts as none. */
export function readLastMessage(value: unknown): LastMessageSummary {
  const message = asRecord(value);
  if (!isRecord(value) || message.deletedAt || message.deleted_at) return NO_LAST_MESSAGE;
  return {
    preview: readPreview(message),
    time: chatListTimeLabel(message.createdAt),
    lastMessageId: toText(message.id),
    lastMessageAt: toText(firstTruthyOf(message, 'createdAt', 'created_at')),
    lastMessageFrom: readDirection(message),
    lastMessageSenderId: readSenderId(message),
    lastMessageStatus: deriveMessageStatus(message),
  };
}

function readPreview(message: Record<string, unknown>): string {
  const kind = firstOf(message, 'attachmentKind', 'attachment_kind');
  const count = firstOf(message, 'attachmentCount', 'attachment_count');
  // The label stands in only when the body gives no text: a photo message with a count of 3 and no
  // body shows '📷 3 фото'.
  return readWrittenText(message.body) || attachmentPreviewLabel(kind, count);
}

function readDirection(message: Record<string, unknown>): MessageDirection | undefined {
  const botId = firstOf(message, 'senderBotId', 'sender_bot_id', 'botId', 'bot_id') ?? asRecord(message.bot).id;
  // Checked before the own-message marks, so a bot's message is 'them' even when the record also
  // says from: 'me'.
  if (botId !== undefined && botId !== null) return 'them';
  if (message.from === 'me' || message.isMine || message.mine) return 'me';
  return message.from === 'them' ? 'them' : undefined;
}

function readSenderId(message: Record<string, unknown>): string | undefined {
  const idOf = (key: string) => firstOf(asRecord(message[key]), 'id');
  // For each of the three names, the flat id is tried before the id inside the nested record.
  const id =
    firstOf(message, 'senderId', 'sender_id') ??
    idOf('sender') ??
    firstOf(message, 'userId', 'user_id') ??
    idOf('user') ??
    firstOf(message, 'fromId', 'from_id') ??
    idOf('from');
  return toText(id);
}
