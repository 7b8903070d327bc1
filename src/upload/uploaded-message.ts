/** A message with files in its chat, from the press on "send" until the outbox has it. */

import { buildOptimisticMessage } from '../composer/sending/optimistic-message';
import type { OutboxEntry } from '../composer/sending/outbox';
import type { Attachment, Message } from '../core/records/message';
import { findChat, useChatStore } from '../core/stores/chat-store';
import {
  aggregateUploadStatus,
  findUploadMessage,
  type UploadItem,
  type UploadMessageRecord,
  uploadsOf,
} from './upload-store';

/** Adds a waiting message to its chat, unless it is there or the chat is not. */
export function ensureOptimisticVisible(record: UploadMessageRecord): void {
  const { clientMessageId, chatId } = record;
  const chat = findChat(chatId);
  const isShown = chat?.messages?.some(({ id, clientId }) => id === clientMessageId || clientId === clientMessageId);
  if (!chat || isShown) return;
  useChatStore.getState().addMessage(chatId, { ...buildMessage(record), ...marksOf(record) });
}

/** Brings the marks of a message in step with its files. */
export function syncMessageUploadStatus(clientMessageId: string): void {
  const record = findUploadMessage(clientMessageId);
  if (!record || uploadsOf(record).length === 0) return;
  const marks = marksOf(record);
  const shown = findShown(record);
  const isSame = shown?.uploadStatus === marks.uploadStatus && shown?.failed === marks.failed;
  if (!isSame) useChatStore.getState().patchMessage(record.chatId, clientMessageId, marks);
}

/** Draws a message anew whose files have changed. Its place in the chat stays. */
export function redrawMessage(record: UploadMessageRecord): void {
  const { kind, text, caption, mediaUrl, attachments, file, count, durationSec } = buildMessage(record);
  const content = { kind, text, caption, mediaUrl, attachments, file, count, durationSec };
  useChatStore.getState().patchMessage(record.chatId, record.clientMessageId, { ...content, ...marksOf(record) });
}

/** What the outbox gets once every file is on the service. */
export const entryOf = (record: UploadMessageRecord, attachments: Attachment[]): OutboxEntry => ({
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

/** What is known of a file without the service, under the names that the service uses. */
export function describeUpload({ durationSec, shape, width, height }: UploadItem): Attachment['meta'] {
  return {
    ...(durationSec && { duration: durationSec }),
    ...(shape && shape !== 'circle' && { shape }),
    ...(width && height && { width, height }),
  };
}

const buildMessage = (record: UploadMessageRecord): Message =>
  buildOptimisticMessage(entryOf(record, uploadsOf(record).map(showUpload)));

/** A file as the chat shows it: from this device, as long as that is possible. */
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

/** A message that stands still is offered for another try like any that was not sent. */
function marksOf(record: UploadMessageRecord): Partial<Message> {
  const uploadStatus = aggregateUploadStatus(uploadsOf(record));
  const failed = ['paused', 'failed', 'cancelled'].includes(uploadStatus);
  return { uploadStatus, failed, pending: !failed, status: failed ? 'failed' : 'sent' };
}

const findShown = ({ chatId, clientMessageId }: UploadMessageRecord): Message | undefined =>
  findChat(chatId)?.messages?.find(({ id }) => id === clientMessageId);
