/**
 * Messages with files: shown at once, uploaded in the background, and given to the outbox when the service has every
 * file. The queue itself is loaded with the first of them, so that texts do without it.
 */

import { onAppEvent } from '../core/events';
import { keepTrying } from '../core/on-return';
import { onBackgroundSync } from '../core/realtime/background-sync';
import { onAccountReset } from '../core/session';
import { readLocalValue, storeLocalValue } from '../platform/local-storage';
import type { UploadMessageRequest } from './new-uploads';
import { UPLOAD_LOG_KEY, UPLOADS_KEY, useUploadStore } from './upload-store';

const loadQueue = () => import('./queue-operations');
type Queue = Awaited<ReturnType<typeof loadQueue>>;
const withQueue = async (act: (queue: Queue) => void) => act(await keepTrying(loadQueue));

// It names the files that somebody has sent.
onAccountReset(() => void storeLocalValue(UPLOAD_LOG_KEY, null));

let isStarted = false;

export const uploadQueue = {
  /** Goes on with what waits from earlier, now and whenever the user or the network is back. */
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
   * Sends a message with files. True once it is in its chat and its files are safe; false when there is nothing to
   * send. Fails with a text for the user when the files are too many or too large.
   */
  async queueMessage(request: UploadMessageRequest): Promise<boolean> {
    const { queueMessage } = await loadQueue();
    this.start();
    return queueMessage(request);
  },

  /** Tries a file again, or all of a message; `id` names either. */
  retry(id: string): void {
    void withRestored(id, (queue) => queue.retryUpload(id));
  },

  /** Takes a file out of its message, or gives the whole message up when that was its only one. */
  cancel(id: string): void {
    void withRestored(id, (queue) => queue.cancelUpload(id));
  },

  /** Gives up all that waits for a chat. */
  cancelChat(chatId: string): void {
    if (hasUploads()) void withQueue((queue) => queue.cancelChatUploads(chatId));
  },

  /** Whether a message still waits for its files, and is not the outbox's yet. */
  holds: (clientMessageId: string): boolean =>
    clientMessageId in useUploadStore.getState().messages ||
    // The page shows its messages before the queue has come back to them.
    readLocalValue(UPLOADS_KEY)?.includes(JSON.stringify(clientMessageId)) === true,
};

export const startUploadQueue = (): void => uploadQueue.start();
export const cancelUpload = (id: string): void => uploadQueue.cancel(id);

function resume(): void {
  if (hasUploads() || readLocalValue(UPLOADS_KEY) !== null) void withQueue((queue) => queue.resumeUploads());
}

const hasUploads = () => Object.keys(useUploadStore.getState().messages).length > 0;

/** Acts on a file or message, which may still have to be brought back from before the page was closed. */
const withRestored = (id: string, act: (queue: Queue) => void) =>
  withQueue(async (queue) => {
    const { items, messages } = useUploadStore.getState();
    if (!(id in items || id in messages)) await queue.resumeUploads();
    act(queue);
  });
