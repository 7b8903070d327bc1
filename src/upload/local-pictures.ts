/** Replaces the local files of a message by the uploaded ones without a visible change. */

import { buildOptimisticMessage } from '../composer/sending/optimistic-message';
import type { OutboxEntry } from '../composer/sending/outbox';
import { adoptMediaCopy } from '../core/cache/media-cache';
import { useChatStore } from '../core/stores/chat-store';
import { forgetUploadFile, peekUploadFile } from './upload-files';
import type { UploadItem } from './upload-store';

/** How long the screen may take to show the new address. */
const CHANGE_MS = 1000;

/** Shows a message with the service's addresses, and releases its local files. */
export function showStoredFiles(entry: OutboxEntry, items: readonly UploadItem[]): void {
  const unused = items.filter((item) => !keepAsCopy(item));
  const { attachments, mediaUrl, file } = buildOptimisticMessage(entry);
  useChatStore.getState().patchMessage(entry.chatId, entry.clientId, { attachments, mediaUrl, file });
  setTimeout(() => unused.forEach(releaseLocalUrl), CHANGE_MS);
  for (const { uploadId } of items) forgetUploadFile(uploadId);
}

export function releaseLocalUrl({ localUrl }: Pick<UploadItem, 'localUrl'>): void {
  if (localUrl?.startsWith('blob:')) URL.revokeObjectURL(localUrl);
}

/** Keeps the local picture as the cached copy of the new address. So the picture on screen does not change. */
function keepAsCopy({ uploadId, kind, localUrl, attachment }: UploadItem): boolean {
  const file = peekUploadFile(uploadId);
  if (!file || !attachment?.url || !localUrl?.startsWith('blob:') || kind === 'file') return false;
  return adoptMediaCopy(attachment.url, localUrl, file);
}
