import { compareMessageIds, isNumericId } from '../core/text/ids';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { type PushData, pushText } from './push-data';
import { WORKER_URL } from './worker-protocol';

/**
 * Closes what the push worker shows of a chat, since it has been read or deleted: up to a message, or all without one.
 * Notifications of other accounts stay.
 */
export async function closeShownPushes(chatId: string, upToMessageId?: string): Promise<void> {
  if (typeof navigator === 'undefined' || !navigator.serviceWorker) return;
  try {
    const registration = await navigator.serviceWorker.getRegistration(WORKER_URL);
    for (const notification of (await registration?.getNotifications()) ?? []) {
      if (isOf((notification.data ?? {}) as PushData, chatId, upToMessageId)) notification.close();
    }
  } catch {
    // A browser that shows none has none to close.
  }
}

function isOf(data: PushData, chatId: string, upToMessageId?: string): boolean {
  const [recipientId, messageId] = [pushText(data, 'recipientId'), pushText(data, 'messageId')];
  if (pushText(data, 'chatId') !== chatId || (recipientId && recipientId !== getSignedInUserId())) return false;
  return !upToMessageId || !isNumericId(messageId) || compareMessageIds(messageId, upToMessageId) <= 0;
}
