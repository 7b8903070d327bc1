/** Cancels uploads on this device and on the service. */

import { discardOutboxMessage } from '../composer/sending/withdrawals';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import { useChatStore } from '../core/stores/chat-store';
import { releaseLocalUrl } from './local-pictures';
import { forgetKeptUpload } from './multipart-sessions';
import { storeUploads } from './stored-uploads';
import { forgetUploadFile } from './upload-files';
import { passToOutbox, pump, stopUpload } from './upload-runs';
import {
  findUpload,
  findUploadMessage,
  type UploadItem,
  type UploadMessageRecord,
  uploadsOf,
  useUploadStore,
} from './upload-store';
import { redrawMessage } from './uploaded-message';

/** Removes a file from its message, or cancels the whole message. `id` belongs to either. */
export function removeUpload(id: string): void {
  const item = findUpload(id);
  const record = findUploadMessage(item?.clientMessageId ?? id);
  if (!record) return;
  if (item && record.uploadIds.length > 1) takeOut(item, record);
  else giveUp(record);
}

/** Cancels all waiting uploads of a chat. */
export function cancelChatUploads(chatId: string): void {
  for (const record of Object.values(useUploadStore.getState().messages)) {
    if (record.chatId === chatId && !record.finalizedAt) giveUp(record);
  }
}

/** Removes one file. The message is sent with the others. */
function takeOut(item: UploadItem, record: UploadMessageRecord): void {
  // The message is already being sent with this file.
  if (record.finalizedAt) return;
  const { removeItem, patchMessageRecord } = useUploadStore.getState();
  const rest = { ...record, uploadIds: record.uploadIds.filter((uploadId) => uploadId !== item.uploadId) };
  patchMessageRecord(record.clientMessageId, { uploadIds: rest.uploadIds });
  removeItem(item.uploadId);
  redrawMessage(rest);
  drop([item]);
  void passToOutbox(record.clientMessageId);
  pump();
}

function giveUp(record: UploadMessageRecord): void {
  const { clientMessageId, chatId } = record;
  const items = uploadsOf(record);
  discardOutboxMessage(clientMessageId);
  useChatStore.getState().removeMessage(chatId, clientMessageId);
  useUploadStore.getState().removeMessage(clientMessageId);
  drop(items);
  pump();
}

function drop(items: readonly UploadItem[]): void {
  storeUploads();
  for (const item of items) {
    stopUpload(item.uploadId);
    releaseLocalUrl(item);
    forgetUploadFile(item.uploadId);
    forgetKeptUpload(item.uploadId);
  }
  void cleanupUploadedMedia(items.flatMap(({ attachment }) => attachment ?? []));
}
