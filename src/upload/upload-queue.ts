/**
 * The queue for messages with files. A message is shown at once and uploaded in the background. When the service has
 * all files, the outbox sends the message. The queue's code loads with the first such message, because texts do not
 * need it.
 */

import { onAppEvent } from '../core/events';
import { keepTrying } from '../core/on-return';
import { onBackgroundSync } from '../core/realtime/background-sync';
import { holdPage, whileStoring } from '../platform/browser/page-hold';
import { readLocalValue } from '../platform/browser/local-storage';
import type { UploadMessageRequest } from './new-uploads';
import { findUpload, findUploadMessage, UPLOADS_KEY, useUploadStore } from './upload-store';

const loadQueue = () => import('./queue-operations');
type Queue = Awaited<ReturnType<typeof loadQueue>>;
const withQueue = async (act: (queue: Queue) => void) => act(await keepTrying(loadQueue));

let isStarted = false;

export const uploadQueue = {
  /** Continues earlier uploads now, and whenever the user or the network returns. */
  start(): void {
    resume();
    if (isStarted) return;
    isStarted = true;
    window.addEventListener('online', resume);
    onAppEvent('chat-app-online', resume);
    onAppEvent('chat-app-resume', resume);
    onBackgroundSync(resume);
    onAppEvent('chat-open-id', ({ chatId }) => {
      if (hasUploads()) void withQueue((queue) => queue.restoreOptimisticMessages(chatId));
    });
  },

  /**
   * Sends a message with files. Resolves with true when the message is shown and stored, and with false when there is
   * nothing to send. Fails with a message for the user when the files are too many or too large.
   */
  async queueMessage(request: UploadMessageRequest): Promise<boolean> {
    // The composer has let go of the files, and nobody else has stored them yet.
    const holder = `new-message:${request.attachments[0]?.id}`;
    void holdPage(true, holder);
    try {
      const { queueMessage } = await whileStoring(loadQueue());
      this.start();
      return await whileStoring(queueMessage(request));
    } finally {
      void holdPage(false, holder);
    }
  },

  /** Retries a file, or all files of a message. `id` belongs to either. */
  retry(id: string): void {
    void withRestored(id, (queue) => queue.retryUpload(id));
  },

  /** Removes a file from its message. If this was the only file, the message is cancelled. */
  cancel(id: string): void {
    void withRestored(id, (queue) => queue.removeUpload(id));
  },

  /** Cancels all waiting uploads of a chat. */
  cancelChat(chatId: string): void {
    if (hasUploads()) void withQueue((queue) => queue.cancelChatUploads(chatId));
  },

  /** Whether a message still waits for its files and is not in the outbox yet. */
  holds: (clientMessageId: string): boolean =>
    findUploadMessage(clientMessageId) !== undefined ||
    // After a reload, the page can show the message before the queue has restored it.
    readLocalValue(UPLOADS_KEY)?.includes(JSON.stringify(clientMessageId)) === true,
};

export const startUploadQueue = (): void => uploadQueue.start();
export const cancelUpload = (id: string): void => uploadQueue.cancel(id);

function resume(): void {
  if (hasUploads() || readLocalValue(UPLOADS_KEY) !== null) void withQueue((queue) => queue.resumeUploads());
}

const hasUploads = () => Object.keys(useUploadStore.getState().messages).length > 0;

/** Runs an action on a file or message. If needed, the uploads from before the reload are restored first. */
const withRestored = (id: string, act: (queue: Queue) => void) =>
  withQueue(async (queue) => {
    if (!findUpload(id) && !findUploadMessage(id)) await queue.resumeUploads();
    act(queue);
  });
