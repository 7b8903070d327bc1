/** Lets the chat go over from the files of this device to those of the service without anybody seeing it. */

import { buildOptimisticMessage } from '../composer/sending/optimistic-message';
import type { OutboxEntry } from '../composer/sending/outbox';
import { adoptMediaCopy } from '../core/cache/media-cache';
import { useChatStore } from '../core/stores/chat-store';
import { forgetUploadFile, peekUploadFile } from './upload-files';
import type { UploadItem } from './upload-store';

/** As long as a view may take to change its address. */
const CHANGE_MS = 1000;

/** Shows a message with the addresses of the service, and lets go of the files that it has held here. */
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

/** The picture on screen stays the same one: the media cache hands it out for the new address. */
function keepAsCopy({ uploadId, kind, localUrl, attachment }: UploadItem): boolean {
  const file = peekUploadFile(uploadId);
  if (!file || !attachment?.url || !localUrl?.startsWith('blob:') || kind === 'file') return false;
  return adoptMediaCopy(attachment.url, localUrl, file);
}
