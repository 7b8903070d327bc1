/** Shows a message with files in its chat, from sending until the outbox takes over. */

import { buildOptimisticMessage } from '../composer/sending/optimistic-message';
import type { OutboxEntry } from '../composer/sending/outbox';
import type { Attachment, Message } from '../core/records/message';
import { findAgain, findChat, findMessage, useChatStore } from '../core/stores/chat-store';
import {
  aggregateUploadStatus,
  findUploadMessage,
  type UploadItem,
  type UploadMessageRecord,
  uploadsOf,
} from './upload-store';

/** Adds a waiting message to its chat. Does nothing if the message is already there or the chat is missing. */
export function ensureOptimisticVisible(record: UploadMessageRecord): void {
  const { clientMessageId, chatId } = record;
  if (!findChat(chatId) || findAgain(chatId, clientMessageId)) return;
  useChatStore.getState().addMessage(chatId, { ...buildMessage(record), ...marksOf(record) });
}

/** Updates the state of a message from the state of its files. */
export function syncMessageUploadStatus(clientMessageId: string): void {
  const record = findUploadMessage(clientMessageId);
  if (!record || uploadsOf(record).length === 0) return;
  const marks = marksOf(record);
  const shown = findMessage(record.chatId, clientMessageId);
  const isSame = shown?.uploadStatus === marks.uploadStatus && shown?.failed === marks.failed;
  if (!isSame) useChatStore.getState().patchMessage(record.chatId, clientMessageId, marks);
}

/** Updates the files of a message on screen. Its place in the chat stays the same. */
export function redrawMessage(record: UploadMessageRecord): void {
  const { kind, text, caption, mediaUrl, attachments, file, count, durationSec } = buildMessage(record);
  const content = { kind, text, caption, mediaUrl, attachments, file, count, durationSec };
  useChatStore.getState().patchMessage(record.chatId, record.clientMessageId, { ...content, ...marksOf(record) });
}

/** The outbox entry for a message, after all files have been uploaded. */
export const outboxEntryOf = (record: UploadMessageRecord, attachments: Attachment[]): OutboxEntry => ({
  clientId: record.clientMessageId,
  chatId: record.chatId,
  writtenAt: new Date(record.createdAt).toISOString(),
  writtenAfterId: record.writtenAfterId,
  text: record.text,
  attachments: [...record.staticAttachments, ...attachments],
  replyToId: record.replyToId,
  opts: record.opts,
  useGroup: record.useGroup,
  mediaLayout: record.mediaLayout,
  myId: record.myId,
});

/** The known data of a file, with the field names of the service. */
export function describeUpload({ durationSec, shape, width, height }: UploadItem): Attachment['meta'] {
  return {
    ...(durationSec && { duration: durationSec }),
    ...(shape && shape !== 'circle' && { shape }),
    ...(width && height && { width, height }),
  };
}

const buildMessage = (record: UploadMessageRecord): Message =>
  buildOptimisticMessage(outboxEntryOf(record, uploadsOf(record).map(showUpload)));

/** The attachment for the chat. The local file is shown as long as possible. */
function showUpload(item: UploadItem): Attachment {
  const { kind, localUrl, uploadId, status, mimeType, fileName, totalBytes, attachment } = item;
  return {
    kind,
    url: localUrl || attachment?.url || '',
    localUrl,
    uploadId,
    uploadStatus: status,
    mime: mimeType,
    name: fileName,
    size: totalBytes,
    sizeBytes: totalBytes,
    meta: { ...attachment?.meta, ...describeUpload(item) },
  };
}

/** The state of a message. When its upload is stopped, the user can send the message again. */
function marksOf(record: UploadMessageRecord): Partial<Message> {
  const uploadStatus = aggregateUploadStatus(uploadsOf(record));
  const failed = ['paused', 'failed', 'cancelled'].includes(uploadStatus);
  return { uploadStatus, failed, pending: !failed, status: failed ? 'failed' : 'sent' };
}
