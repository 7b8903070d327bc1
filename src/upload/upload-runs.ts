/** Which uploads run, two at a time, and what happens when one ends. */

import type { OutboxEntry } from '../composer/sending/outbox';
import { persistAndSendMessage } from '../composer/sending/send-outbox-message';
import { useChatStore } from '../core/stores/chat-store';
import { keepScreenAwake } from '../platform/keep-awake';
import { startNativeUploadService, stopNativeUploadService } from '../platform/transfer';
import { showStoredFiles } from './local-pictures';
import { processUpload } from './process-upload';
import { storeUploads } from './stored-uploads';
import { cancelledError, UploadInterruptedError } from './upload-errors';
import { findUploadMessage, type UploadItem, uploadsOf, useUploadStore } from './upload-store';
import { entryOf, syncMessageUploadStatus } from './uploaded-message';

const MAX_RUNNING = 2;

interface Run {
  controller: AbortController;
  end: Promise<void>;
}

const running = new Map<string, Run>();

/** Starts what waits, the oldest first, as far as there is room. */
export function pump(): void {
  while (running.size < MAX_RUNNING) {
    const next = nextQueued();
    if (!next) return;
    const controller = new AbortController();
    running.set(next.uploadId, { controller, end: run(next, controller.signal) });
  }
}

/** Calls a running upload off. */
export const stopUpload = (uploadId: string): void => running.get(uploadId)?.controller.abort(cancelledError());

/** Breaks off everything that runs, and resolves when the service knows. It may go on another time. */
export async function interruptUploads(): Promise<void> {
  for (const { controller } of running.values()) controller.abort(new UploadInterruptedError());
  await Promise.all([...running.values()].map(({ end }) => end));
}

function nextQueued(): UploadItem | undefined {
  return Object.values(useUploadStore.getState().items)
    .filter(({ uploadId, status }) => status === 'queued' && !running.has(uploadId))
    .sort((a, b) => a.createdAt - b.createdAt)[0];
}

async function run(item: UploadItem, signal: AbortSignal): Promise<void> {
  void keepScreenAwake(true, 'upload');
  startNativeUploadService().catch(ignoreService);
  try {
    if (await processUpload(item, signal)) void passToOutbox(item.clientMessageId);
  } finally {
    running.delete(item.uploadId);
    pump();
    if (running.size === 0) {
      void keepScreenAwake(false, 'upload');
      stopNativeUploadService().catch(ignoreService);
    }
  }
}

/** The system may then stop an upload in the background; it goes on when the app is back. */
const ignoreService = () => {};

/** Passes a message to the outbox when the service has all its files. */
export async function passToOutbox(clientMessageId: string): Promise<void> {
  const record = findUploadMessage(clientMessageId);
  if (!record || record.finalizedAt) return;
  const items = uploadsOf(record);
  const attachments = items.flatMap(({ attachment, status }) => (attachment && status === 'sent' ? [attachment] : []));
  if (items.length === 0 || attachments.length < items.length) return syncMessageUploadStatus(clientMessageId);

  const { patchMessageRecord } = useUploadStore.getState();
  patchMessageRecord(clientMessageId, { finalizedAt: Date.now() });
  const marks = { pending: true, failed: false, status: 'sent', uploadStatus: 'uploading' } as const;
  useChatStore.getState().patchMessage(record.chatId, clientMessageId, marks);

  const entry = entryOf(record, attachments);
  const isSent = await persistAndSendMessage(entry, () => letGo(entry, items));
  // Where nothing can be stored, the message stays here until the service has it.
  if (isSent) letGo(entry, items);
  else patchMessageRecord(clientMessageId, { finalizedAt: undefined });
}

/** From here on the message is the outbox's: it would survive a crash there, and must not return from here. */
function letGo(entry: OutboxEntry, items: readonly UploadItem[]): void {
  const { messages, removeMessage } = useUploadStore.getState();
  if (!messages[entry.clientId]) return;
  showStoredFiles(entry, items);
  removeMessage(entry.clientId);
  storeUploads();
}
