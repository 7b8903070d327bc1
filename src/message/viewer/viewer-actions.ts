/** Actions on the message of the shown media. */

import { emitAppEvent } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { findMessage } from '../../core/stores/chat-store';
import { previewText } from '../../core/text/preview-text';
import { confirmAction } from '../../ui/layers/confirm-action';
import { deleteConversationMessage } from '../delete-messages';
import { deleteScopeFor } from '../delete-rights';
import { findChatOfMessage } from '../message-chat';
import { useLightboxStore } from './lightbox-store';

interface ViewedMessage {
  chat: Chat;
  message: Message;
}

/** The message and its chat, if the message is loaded. */
export function findViewedMessage(messageId: string | undefined): ViewedMessage | null {
  const chat = messageId ? findChatOfMessage(messageId) : undefined;
  const message = chat && messageId ? findMessage(chat.id, messageId) : undefined;
  return chat && message ? { chat, message } : null;
}

const closeViewer = () => useLightboxStore.getState().close();

export function openViewedMessage(chatId: string, messageId: string): void {
  closeViewer();
  emitAppEvent('chat-open-message', { chatId, messageId });
}

/** `caption` is the text that the viewer shows. */
export async function forwardViewedMessage({ chat, message }: ViewedMessage, caption?: string): Promise<void> {
  const others = (message.attachments?.length ?? 1) - 1;
  const unseen = [
    others > 0 && `другие вложения (${others})`,
    !caption && message.text.trim() && `текст «${previewText(message.text)}»`,
  ].filter(Boolean);
  // The user sees only one picture, but the whole message goes out.
  const question = `Переслать всё сообщение? В нём есть также ${unseen.join(' и ')}.`;
  if (unseen.length > 0 && !(await confirmAction(question, 'Переслать'))) return;
  closeViewer();
  emitAppEvent('chat-forward-message', { chatId: chat.id, messageIds: [message.id] });
}

export async function deleteViewedMessage({ chat, message }: ViewedMessage): Promise<void> {
  const count = message.attachments?.length ?? 0;
  // The user sees only one picture, but the whole album will be deleted.
  const others = count > 1 ? ` Вместе с ним удалятся все вложения: ${count}.` : '';
  const scope = deleteScopeFor(message, chat);
  const loss = scope === 'all' && !chat.saved ? ' Оно будет удалено у всех участников.' : '';
  if (!(await confirmAction(`Удалить это сообщение?${loss}${others}`, 'Удалить'))) return;
  closeViewer();
  await deleteConversationMessage(chat.id, message, scope);
}
