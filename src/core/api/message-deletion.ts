/** Requests that delete messages, for the user alone or for everybody, and their files. */

import type { Message } from '../records/message';
import { isLocalOnlyMessage } from '../stores/message-merge';
import { isNumericId } from '../text/ids';
import { asRecord } from '../text/values';
import { cleanupUploadedMedia, isStoredMediaKind, type MediaAttachmentRef } from './media-cleanup';
import { invalidateMessagesCache } from './message-pages';
import { socketApiRequest } from './socket-request';

export type DeleteScope = 'all' | 'me';

interface DeleteOptions {
  /** Also deletes the files. */
  cleanupMedia?: boolean;
  attachments?: MediaAttachmentRef[];
}

export async function deleteMessage(
  chatId: string,
  messageId: string,
  scope: DeleteScope = 'all',
  { cleanupMedia = false, attachments = [] }: DeleteOptions = {},
): Promise<unknown> {
  const query = new URLSearchParams({ scope, ...(cleanupMedia && { cleanupMedia: '1' }) });
  const reply = await socketApiRequest({
    method: 'DELETE',
    path: `/messages/${encodeURIComponent(messageId)}?${query}`,
    body: {
      scope,
      chatId,
      cleanupMedia,
      deleteMedia: cleanupMedia,
      attachments,
      mediaUrls: attachments.map(({ url }) => url).filter(Boolean),
    },
    fallbackOnSocketFailure: true,
  });
  invalidateMessagesCache(chatId);
  return reply;
}

/** Deletes a message, and its files if nobody else keeps the message. Of an unsent message only files exist. */
export async function deleteMessageAndMedia(
  chatId: string,
  message: Message,
  scope: DeleteScope = 'all',
): Promise<unknown> {
  const attachments = getMessageMediaAttachments(message);
  if (isLocalOnlyMessage(message)) {
    await cleanupUploadedMedia(attachments);
    return undefined;
  }
  const cleanupMedia = scope === 'all';
  const reply = await deleteMessage(chatId, message.id, scope, { cleanupMedia, attachments });
  if (cleanupMedia) await cleanupUploadedMedia(attachments);
  return reply;
}

/** Deletes several messages. The reply lists those that could not be deleted in `failed`. */
export async function deleteMessagesBulkRequest(
  chatId: string,
  messageIds: readonly string[],
  scope: DeleteScope = 'all',
): Promise<Record<string, unknown>> {
  const ids = [...new Set(messageIds.map(String))].filter(isNumericId);
  if (ids.length === 0) return {};
  const reply = await socketApiRequest({
    method: 'POST',
    path: '/messages/delete-bulk',
    body: { chatId, messageIds: ids, scope },
    fallbackOnSocketFailure: true,
  });
  invalidateMessagesCache(chatId);
  return asRecord(reply);
}

export async function deleteMessagesAndMediaBulk(
  chatId: string,
  messages: readonly Message[],
  scope: DeleteScope = 'all',
): Promise<Record<string, unknown>> {
  const sentIds = messages.filter((message) => !isLocalOnlyMessage(message)).map(({ id }) => id);
  const reply = await deleteMessagesBulkRequest(chatId, sentIds, scope);

  const failed = Array.isArray(reply.failed) ? reply.failed : [];
  const failedIds = new Set(failed.map((entry) => String(asRecord(entry).messageId)));
  const goneForAll = messages.filter(
    (message) => !failedIds.has(message.id) && (scope === 'all' || isLocalOnlyMessage(message)),
  );
  await cleanupUploadedMedia(goneForAll.flatMap(getMessageMediaAttachments));
  return reply;
}

/** The stored files of a message, each address once. */
export function getMessageMediaAttachments({ attachments, mediaUrl, kind, file }: Message): MediaAttachmentRef[] {
  const refs = new Map<string, MediaAttachmentRef>();
  const add = (ref: MediaAttachmentRef) => {
    if (ref.url && isStoredMediaKind(ref.kind) && !refs.has(ref.url)) refs.set(ref.url, ref);
  };
  for (const attachment of attachments ?? []) {
    const { url, downloadUrl, previewUrl, mime, name, size, meta } = attachment;
    const id = attachment.attachmentId ?? attachment.id;
    add({
      id,
      attachmentId: id,
      kind: attachment.kind || 'file',
      url,
      downloadUrl,
      previewUrl,
      mime,
      name,
      size,
      meta,
    });
  }
  add({ kind: kind || 'file', url: mediaUrl });
  add({ kind: 'file', url: file?.url, mime: file?.mime, name: file?.name });
  return [...refs.values()];
}
