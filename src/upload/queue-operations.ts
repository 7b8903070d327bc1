/** The operations of the upload queue. This module loads with the first message that has files. */

export { cancelChatUploads, removeUpload } from './cancel-uploads';

import { wantsAutoRetry } from '../composer/sending/outbox';
import { leavePlaceholder, resolveRealChatId } from '../composer/sending/real-chat';
import { onAppEvent } from '../core/events';
import { isPlaceholderId } from '../core/records/chat-id';
import { onAccountReset, onSignOut } from '../core/session';
import { useChatStore } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isOnPhone } from '../platform/phone/files';
import { chooseAgain, isMissingFile, MISSING_FILE_TEXT } from './choose-again';
import { createUploads, type NewUpload, type UploadMessageRequest } from './new-uploads';
import { toastUploadError } from './process-upload';
import {
  claimMessage,
  hydrateUploadStore,
  INTERRUPTED_TEXT,
  listEndedElsewhere,
  readStoredUploadIds,
  releaseUploads,
  storeUploads,
  storeUploadsSoon,
} from './stored-uploads';
import { deleteLostFiles, forgetPickedFiles, keepUploadFile, resolveUploadFile } from './upload-files';
import { validateUploadFiles } from './upload-limits';
import { uploadLog } from './upload-log';
import { passToOutbox, interruptUploads, pump } from './upload-runs';
import {
  findUpload,
  findUploadMessage,
  type UploadItem,
  type UploadMessageRecord,
  uploadsOf,
  type UploadStatus,
  useUploadStore,
} from './upload-store';
import { ensureOptimisticVisible, redrawMessage, syncMessageUploadStatus } from './uploaded-message';

useUploadStore.subscribe(storeUploadsSoon);
window.addEventListener('pagehide', storeUploads);
window.addEventListener('pageshow', ({ persisted }) => {
  if (persisted) forgetEndedMessages();
});
onSignOut(pauseUploads);
onAccountReset(leaveUploads);
onAppEvent('chat-replaced', followChat);

/**
 * Shows a message with its files and uploads them in the background. After the last upload the message passes to the
 * outbox. Resolves with false when there is nothing to send. Fails with a text for the user when the files are too many
 * or too large.
 */
export async function queueMessage(request: UploadMessageRequest): Promise<boolean> {
  if (request.attachments.length === 0) return false;
  const refusal = validateUploadFiles(request.attachments);
  if (refusal) throw new Error(refusal);
  const { chatId } = request;
  const uploads = await createUploads(request, chatId);
  // The user has left while the files were measured. A message that is stored now would have no owner.
  if (getSignedInUserId() === null) return false;

  const { addItems, setMessageRecord } = useUploadStore.getState();
  for (const { record, items } of uploads) {
    const { clientMessageId } = record;
    void claimMessage(clientMessageId);
    addItems(items);
    setMessageRecord(record);
    ensureOptimisticVisible(record);
    const totalBytes = items.reduce((sum, item) => sum + item.totalBytes, 0);
    uploadLog('info', 'queue:message', { clientMessageId, chatId, totalBytes, files: items.length });
    for (const { uploadId, fileName, totalBytes: size, kind, localFileReference } of items) {
      const about = { uploadId, clientMessageId, chatId, fileName, totalBytes: size, kind };
      uploadLog('info', 'queue:item', { ...about, hasNativePath: Boolean(localFileReference) });
    }
  }
  // The uploads are stored before their files. Otherwise the files could be deleted as lost ones.
  storeUploads();
  void beginUploads(uploads, chatId);
  return true;
}

async function beginUploads(uploads: readonly NewUpload[], chatId: string): Promise<void> {
  await Promise.all(uploads.flatMap(({ files }) => [...files].map(([id, file]) => keepUploadFile(id, file))));
  pump();
  // The first message to a person creates the chat. If this fails, the outbox tries again when it sends the message.
  resolveRealChatId(chatId, { pauseMs: 500 }).catch(() => {});
}

/** Called when a placeholder has become a real chat and has passed on its messages. */
function followChat({ placeholderId, chatId }: { placeholderId: string; chatId: string }): void {
  const { items, messages, patchItem, patchMessageRecord } = useUploadStore.getState();
  for (const item of Object.values(items)) if (item.chatId === placeholderId) patchItem(item.uploadId, { chatId });
  for (const record of Object.values(messages)) {
    if (record.chatId === placeholderId) patchMessageRecord(record.clientMessageId, { chatId });
  }
}

/** Retries a file, or all unfinished files of a message. `id` belongs to either. */
export async function retryUpload(id: string): Promise<void> {
  const item = findUpload(id);
  const record = findUploadMessage(item?.clientMessageId ?? id);
  if (!record) return;
  const stopped = (item ? [item] : uploadsOf(record)).filter(({ status }) => STOPPED.has(status));
  const missing = stopped.filter(isMissingFile);
  retryItems(stopped.filter((one) => !missing.includes(one)));
  if (missing.length > 0) retryItems(await chooseAgain(missing));
  void passToOutbox(record.clientMessageId);
}

const STOPPED = new Set<UploadStatus>(['queued', 'paused', 'failed', 'cancelled']);

function retryItems(items: readonly UploadItem[]): void {
  const { patchItem } = useUploadStore.getState();
  for (const { uploadId, clientMessageId } of items) {
    patchItem(uploadId, { status: 'queued', uploadedBytes: 0, progress: 0, retryCount: 0, error: undefined });
    const record = findUploadMessage(clientMessageId);
    if (record) redrawMessage(record);
  }
  pump();
}

/** While the browser kept this page for "back", the user may have gone on with its messages on another one. */
function forgetEndedMessages(): void {
  for (const { clientMessageId, chatId } of listEndedElsewhere()) {
    useUploadStore.getState().removeMessage(clientMessageId);
    useChatStore.getState().removeMessage(chatId, clientMessageId);
  }
}

/**
 * Restores the uploads from before the page was closed or the connection was lost. They continue on their own only if
 * the user wants this.
 */
export function resumeUploads(): Promise<void> {
  resuming = resuming.then(bringBack, bringBack);
  return resuming;
}

/** Only one restoration runs at a time. Each call waits for the ones before it. */
let resuming = Promise.resolve();

/** Files that have stopped with an earlier page, until it is clear whether they continue by themselves. */
let stoppedIds: string[] = [];

async function bringBack(): Promise<void> {
  for (const { record, stopped } of await hydrateUploadStore()) {
    await findFiles(record);
    ensureOptimisticVisible(record);
    // The message cache may have restored the message already, with addresses of the closed page.
    redrawMessage(record);
    if (stopped) stoppedIds.push(stopped.uploadId);
  }
  for (const { chatId } of Object.values(useUploadStore.getState().messages)) {
    const chat = isPlaceholderId(chatId) && leavePlaceholder(chatId);
    if (chat) followChat({ placeholderId: chatId, chatId: chat.id });
  }
  restoreOptimisticMessages();
  const { items, messages } = useUploadStore.getState();
  if (wantsAutoRetry()) continueUploads(Object.keys(items));
  tellOfStopped();
  for (const clientMessageId of Object.keys(messages)) void passToOutbox(clientMessageId);
  pump();
  await deleteLostFiles(readStoredUploadIds).catch(() => {
    // The next start searches for lost files again.
  });
}

/** In the list of chats, a newer message may hide that a file waits for the user. */
function tellOfStopped(): void {
  if (useSettingsStore.getState().settings === null) return;
  for (const item of stoppedIds.map(findUpload)) {
    if (item?.status === 'paused' || item?.status === 'failed') toastUploadError(item, item.error ?? INTERRUPTED_TEXT);
  }
  stoppedIds = [];
}

function continueUploads(uploadIds: readonly string[]): void {
  for (const uploadId of uploadIds) {
    const item = findUpload(uploadId);
    if (item?.status !== 'paused') continue;
    useUploadStore.getState().patchItem(uploadId, { status: 'queued', error: undefined });
    syncMessageUploadStatus(item.clientMessageId);
  }
  pump();
}

/** Addresses of a closed page no longer work, but the files may still be on the device. */
async function findFiles(record: UploadMessageRecord): Promise<void> {
  const { patchItem } = useUploadStore.getState();
  for (const item of uploadsOf(record)) {
    const { status, localFileReference: path } = item;
    if (status === 'sent' || (path && (await isOnPhone(path)))) continue;
    const file = await resolveUploadFile(item);
    if (file) patchItem(item.uploadId, { localUrl: URL.createObjectURL(file) });
    else patchItem(item.uploadId, { status: 'failed', error: MISSING_FILE_TEXT });
  }
}

/** Shows the waiting messages in all chats, or in one that was just opened. */
export function restoreOptimisticMessages(chatId?: string): void {
  for (const record of Object.values(useUploadStore.getState().messages)) {
    if (!chatId || record.chatId === chatId) ensureOptimisticVisible(record);
  }
}

/**
 * Called when the user signs out or changes the account. Stops the uploads while the service still accepts the session.
 */
async function pauseUploads(): Promise<() => void> {
  const { items, patchItem } = useUploadStore.getState();
  const active = Object.values(items).filter(({ status }) => status !== 'paused');
  for (const { uploadId, status } of active) {
    if (status === 'queued') patchItem(uploadId, { status: 'paused', error: INTERRUPTED_TEXT });
  }
  await interruptUploads();
  return () => continueUploads(active.map(({ uploadId }) => uploadId));
}

/** The uploads stay stored until their owner signs in again. */
function leaveUploads(): void {
  void pauseUploads();
  releaseUploads();
  forgetPickedFiles();
  useUploadStore.setState({ items: {}, messages: {} });
}
