/** Runs the uploads, two at a time, and handles their ends. */

import type { OutboxEntry } from '../composer/sending/outbox';
import { persistAndSendMessage } from '../composer/sending/send-outbox-message';
import { useChatStore } from '../core/stores/chat-store';
import { keepScreenAwake } from '../platform/browser/keep-awake';
import { startNativeUploadService, stopNativeUploadService } from '../platform/phone/transfer';
import { showStoredFiles } from './local-pictures';
import { processUpload } from './process-upload';
import { storeUploads } from './stored-uploads';
import { cancelledError, UploadInterruptedError } from './upload-errors';
import { findUploadMessage, type UploadItem, uploadsOf, useUploadStore } from './upload-store';
import { outboxEntryOf, syncMessageUploadStatus } from './uploaded-message';

const MAX_RUNNING = 2;

interface Run {
  controller: AbortController;
  end: Promise<void>;
}

const running = new Map<string, Run>();

/** Starts waiting uploads, oldest first, up to the limit. */
export function pump(): void {
  while (running.size < MAX_RUNNING) {
    const next = nextQueued();
    if (!next) return;
    const controller = new AbortController();
    running.set(next.uploadId, { controller, end: run(next, controller.signal) });
  }
}

/** Cancels a running upload. */
export const stopUpload = (uploadId: string): void => running.get(uploadId)?.controller.abort(cancelledError());

/** Interrupts all running uploads. Resolves when the service has been told. They can continue later. */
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

/** Without this background service, the system may stop an upload. It continues when the app is open again. */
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

  const entry = outboxEntryOf(record, attachments);
  const isSent = await persistAndSendMessage(entry, () => letGo(entry, items));
  // Without a working storage, the message stays in the queue until the service has it.
  if (isSent) letGo(entry, items);
  else patchMessageRecord(clientMessageId, { finalizedAt: undefined });
}

/** Removes the message from the queue, because the outbox has stored it. */
function letGo(entry: OutboxEntry, items: readonly UploadItem[]): void {
  const { messages, removeMessage } = useUploadStore.getState();
  if (!messages[entry.clientId]) return;
  showStoredFiles(entry, items);
  removeMessage(entry.clientId);
  storeUploads();
}
