/** Marks that others see too: pins and important messages. They change only after the service has answered. */

import { messageOf } from '../../core/api/api-errors';
import type { DeleteScope } from '../../core/api/message-deletion';
import { decryptSecretPreview } from '../../core/secret/prepare-messages';
import { useChatStore } from '../../core/stores/chat-store';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { markMessageImportant, setMessagePinned } from '../conversation-api';

/**
 * Pins or unpins, depending on `pin.pinned`. A failure ends in a notice, so the caller can't tell
 * from the promise whether it worked.
 */
export async function pinMessage(
  chatId: string,
  messageId: string,
  pin: { pinned: boolean; scope: DeleteScope },
): Promise<void> {
  try {
    const sent = await setMessagePinned(chatId, messageId, pin);
    // The answer may be empty, and then the store is left alone. Otherwise the preview is
    // decrypted first, so that the chat list doesn't receive the chat with its preview still
    // encrypted.
    const chat = sent && (await decryptSecretPreview(sent));
    if (chat) useChatStore.getState().upsertChat(chat);
  } catch (error) {
    const title = pin.pinned ? 'Закрепление' : 'Открепление';
    showInAppToast({ title, body: messageOf(error, 'Не удалось изменить закреп'), tone: 'error', chatId });
  }
}

/**
 * Only sets the mark, as `important` is fixed to true here. It writes nothing to the chat store;
 * the notice is its only visible result.
 */
export async function markImportant(chatId: string, messageId: string, scope: DeleteScope): Promise<void> {
  try {
    await markMessageImportant(chatId, messageId, { important: true, scope });
    showInAppToast({ title: 'Важные сообщения', body: 'Сообщение добавлено', tone: 'success' });
  } catch (error) {
    const body = messageOf(error, 'Не удалось добавить сообщение');
    showInAppToast({ title: 'Важные сообщения', body, tone: 'error', chatId });
  }
}
