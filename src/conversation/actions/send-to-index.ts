/*
 * Offers the owner of a public channel a menu entry that submits a post for search indexing. The
 * handler starts the request without waiting for it, so the outcome reaches the user only as a
 * toast.
 */
import { messageOf } from '../../core/api/api-errors';
import { MESSAGE_MENU } from '../../core/menu-labels';
import { isNumericId } from '../../core/text/ids';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { submitForSearch } from '../conversation-api';
import type { MessageAction } from './message-action';

/** Tells a search engine about a post at once. */
export const sendToIndex: MessageAction = {
  label: MESSAGE_MENU.sendToIndex,
  icon: 'search',
  isAdvanced: true,
  isOffered: ({ chat, message }) =>
    chat.kind === 'channel' && chat.myRole === 'owner' && chat.visibility === 'public' && isNumericId(message.id),
  run: ({ chat, message }) => void submitPostForIndexing(chat.id, message.id),
};

/**
 * Catches a failed request itself, because run discards the promise and nobody else would handle
 * the rejection.
 */
async function submitPostForIndexing(chatId: string, messageId: string): Promise<void> {
  try {
    const isNew = await submitForSearch(messageId);
    const body = isNew ? 'Пост принят Яндексом на переобход' : 'Пост уже отправлен на переобход';
    showInAppToast({ body, tone: 'success', chatId });
  } catch (error) {
    showInAppToast({ body: messageOf(error, 'Не удалось отправить пост на индексацию'), tone: 'error', chatId });
  }
}
