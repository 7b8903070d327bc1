/** The user's actions on own messages that are not on the service yet. */

import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import type { Message } from '../core/records/message';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useChatStore } from '../core/stores/chat-store';
import { isNativeLocalUrl } from '../platform/phone/file-addresses';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { uploadQueue } from '../upload/upload-queue';
import { findOutboxEntry, isCurrentUserRecord, type OutboxEntry, persistOutboxRecord } from './sending/outbox';
import { resendOutboxMessage } from './sending/outbox-retry';
import { discardOutboxMessage } from './sending/withdrawals';

/** Sends a failed message again. Returns false when this fails too. */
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

/** Cancels a message that is being sent or has failed. */
export function cancelUnsentMessage(chatId: string, { id, clientId = id }: Message): void {
  if (uploadQueue.holds(clientId)) {
    uploadQueue.cancel(clientId);
    return;
  }
  const uploaded = findOutboxEntry(clientId)?.attachments.filter(({ uploadId }) => uploadId);
  discardOutboxMessage(clientId);
  // No other message uses these files, so they can be deleted. If this message has arrived meanwhile, the service keeps
  // them.
  if (uploaded?.length) void cleanupUploadedMedia(uploaded);
  useChatStore.getState().removeMessage(chatId, id);
}

/** Builds the entry from the message, because the outbox may have been cleared. */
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
      linkPreviewDisabled: message.linkPreviewDisabled,
    },
  };
}

/** Such an address works only on this device. */
const isOnThisDevice = (url = ''): boolean => url.startsWith('blob:') || isNativeLocalUrl(url);
