/** What the user can do with an own message that the service does not have yet. */

import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import type { Message } from '../core/records/message';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useChatStore } from '../core/stores/chat-store';
import { isNativeLocalUrl } from '../platform/file-addresses';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { uploadQueue } from '../upload/upload-queue';
import {
  discardOutboxMessage,
  findOutboxEntry,
  isCurrentUserRecord,
  type OutboxEntry,
  persistOutboxRecord,
} from './sending/outbox';
import { resendOutboxMessage } from './sending/outbox-retry';

/** Sends a failed message once more; false when that fails too. */
export async function retryUnsentMessage(chatId: string, message: Message): Promise<boolean> {
  const clientId = message.clientId ?? message.id;
  if (uploadQueue.holds(clientId)) {
    uploadQueue.retry(clientId);
    return true;
  }
  const entry = findOutboxEntry(clientId) ?? entryOfMessage(chatId, message);
  if (!isCurrentUserRecord(entry)) return false;
  if (entry.attachments.some(({ url }) => isOnThisDevice(url))) {
    const body = 'Файл больше недоступен. Прикрепите его заново.';
    showInAppToast({ title: 'Не отправлено', body, tone: 'error', chatId });
    return false;
  }
  void persistOutboxRecord(entry);
  return resendOutboxMessage(entry, { toastOnError: true });
}

/** Gives up a message that is being sent or has failed. */
export function cancelUnsentMessage(chatId: string, { id, clientId = id }: Message): void {
  if (uploadQueue.holds(clientId)) {
    uploadQueue.cancel(clientId);
    return;
  }
  const uploaded = findOutboxEntry(clientId)?.attachments.filter(({ uploadId }) => uploadId);
  discardOutboxMessage(clientId);
  // Nobody else shows the files that came with this message; one that has arrived meanwhile keeps them.
  if (uploaded?.length) void cleanupUploadedMedia(uploaded);
  useChatStore.getState().removeMessage(chatId, id);
}

/** The outbox may have been emptied while the message stayed in the chat. */
function entryOfMessage(chatId: string, message: Message): OutboxEntry {
  const { id, text, attachments = [], replyTo, topicId, parentMessageId, durationSec, rawTime } = message;
  return {
    clientId: id,
    chatId,
    writtenAt: rawTime,
    writtenAfterId: message.writtenAfterId,
    text,
    attachments: attachments.map(({ localUrl: _url, ...file }) => ({
      ...file,
      meta: file.meta ?? { duration: durationSec },
    })),
    replyToId: replyTo?.id,
    useGroup: attachments.length > 1,
    myId: getSignedInUserId(),
    opts: {
      topicId: topicId ?? undefined,
      parentMessageId: parentMessageId ?? undefined,
      replyQuote: replyTo?.quote,
    },
  };
}

/** Nobody else could open such an address. */
const isOnThisDevice = (url = ''): boolean => url.startsWith('blob:') || isNativeLocalUrl(url);
