/*
 * Opens a chat at one of its messages, using the stored chat if there is one and loading it
 * otherwise, and reports failures in a toast.
 */
import { findChat } from '../../core/stores/chat-store';
import { isNumericId } from '../../core/text/ids';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { navigateToMessage, patchShell } from '../shell-state';
import { loadToOpen, openChatOrPublicPreview } from './load-chat';
import { NO_ACCESS_TEXT, whyNotOpened } from './open-chat';
import { openRecord } from './open-public-chat';

/** Opens a chat at one of its messages. */
export async function openMessage(chatId: string, messageId: string): Promise<void> {
  // Other ids, such as those of placeholders, are ignored without a toast.
  if (!isNumericId(chatId) || !isNumericId(messageId)) return;
  try {
    const chat = findChat(chatId) ?? (await loadToOpen(() => openChatOrPublicPreview(chatId)));
    if (!chat) return showMessageLinkToast(NO_ACCESS_TEXT);
    openRecord(chat);
    // This has to follow openRecord, because openChat resets messageNavigation to null.
    patchShell({ messageNavigation: navigateToMessage(chatId, messageId) });
  } catch (error) {
    showMessageLinkToast(whyNotOpened(error));
  }
}

export function showMessageLinkToast(body: string): void {
  showInAppToast({ title: 'Ссылка на сообщение', body, tone: 'error' });
}
