/** Deleting and leaving chats, one or many, and emptying the saved messages. All of it is asked about first. */

import { clearChatHistory, deleteChat, leaveChat } from '../core/api/chat-actions-api';
import { invalidateMessagesCache } from '../core/api/message-pages';
import { clearChatMessageCache } from '../core/cache/chat-cache';
import { scheduleMessageRecovery } from '../core/realtime/message-recovery';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { getSignedInUserId, watchSignedInUser } from '../core/stores/signed-in-user';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { askToConfirm } from '../ui/layers/confirm-action';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { toastRefusal } from './refusals';

type OnRemoved = (chatId: string) => void;

/** Such a chat is deleted for everybody; any other one is only left. */
const isDeletableChat = (chat: Chat): boolean => isDirectChat(chat) || chat.kind === 'bot' || chat.myRole === 'owner';

export async function confirmAndDeleteChat(chat: Chat, onRemoved?: OnRemoved): Promise<void> {
  const question = isDeletableChat(chat) ? DELETE_QUESTION : LEAVE_QUESTION;
  if (await askToConfirm(question)) await deleteOrLeaveChat(chat, onRemoved);
}

const DELETE_QUESTION = {
  title: 'Удалить чат?',
  message: 'Чат и вся переписка будут удалены у всех участников. Действие нельзя отменить.',
  confirmLabel: 'Удалить у всех',
};

const LEAVE_QUESTION = {
  title: 'Выйти из чата?',
  message: 'Вы выйдете из чата. Вернуться можно будет по приглашению или ссылке.',
  confirmLabel: 'Выйти',
};

export async function deleteOrLeaveChat(chat: Chat, onRemoved?: OnRemoved): Promise<void> {
  if (!(await removeOrPutBack(chat))) return;
  onRemoved?.(chat.id);
  const gone = isDeletableChat(chat) ? 'Чат удалён у всех участников' : 'Вы вышли из чата';
  showInAppToast({ title: chat.name || 'Чат', body: gone, tone: 'success' });
}

/** Asks once for all of them. */
export async function confirmBulkDelete(
  chatIds: readonly string[],
  onConfirmed: () => void,
  onRemoved?: OnRemoved,
): Promise<void> {
  const title = chatIds.length > 1 ? `Удалить ${chatIds.length} чата(ов)?` : 'Удалить чат?';
  const message = 'Выбранные чаты будут удалены у всех участников (или вы выйдете из групп). Действие нельзя отменить.';
  if (!(await askToConfirm({ title, message, confirmLabel: 'Удалить' }))) return;
  onConfirmed();
  await deleteSelectedChats(chatIds, onRemoved);
}

/** One after the other. A chat that the service refuses to remove comes back; one that is gone by now is no matter. */
export async function deleteSelectedChats(chatIds: readonly string[], onRemoved?: OnRemoved): Promise<void> {
  for (const chatId of chatIds) {
    const chat = findChat(chatId);
    if (chat && (await removeOrPutBack(chat))) onRemoved?.(chatId);
  }
}

/** Whether the chat is gone for good. When it is not, the user learns why. */
async function removeOrPutBack(chat: Chat): Promise<boolean> {
  const { removeChat, upsertChat } = useChatStore.getState();
  const isSameUser = watchSignedInUser();
  removeChat(chat.id);
  // What the service does not know exists on this device alone.
  if (!isNumericId(chat.id)) return true;
  try {
    await (isDeletableChat(chat) ? deleteChat(chat.id) : leaveChat(chat.id, getSignedInUserId() ?? ''));
    return true;
  } catch (error) {
    if (!isSameUser()) return false;
    upsertChat(chat);
    toastRefusal('Не удалось удалить', error);
    return false;
  }
}

export async function confirmAndClearSavedMessages(chat: Chat): Promise<void> {
  const isConfirmed = await askToConfirm({
    title: 'Очистить историю?',
    message: 'Все сообщения в этом чате будут удалены. Действие нельзя отменить.',
    confirmLabel: 'Очистить',
  });
  if (isConfirmed) await clearSavedMessagesHistory(chat);
}

export async function clearSavedMessagesHistory(chat: Chat): Promise<void> {
  const isSameUser = watchSignedInUser();
  await clearHere(chat.id);
  try {
    await clearChatHistory(chat.id);
    // Pages that were on their way have brought messages back.
    if (isSameUser()) await clearHere(chat.id);
  } catch (error) {
    if (!isSameUser()) return;
    loadAgain(chat);
    toastRefusal('Не удалось очистить историю', error);
  }
}

async function clearHere(chatId: string): Promise<void> {
  invalidateMessagesCache(chatId);
  useChatStore.getState().clearMessages(chatId);
  await clearChatMessageCache(chatId);
}

/** Empties a chat for everybody. Nothing is gone here before the service has deleted it; fails when it has not. */
export async function clearHistory(chatId: string): Promise<void> {
  const isSameUser = watchSignedInUser();
  await clearChatHistory(chatId);
  if (isSameUser()) await clearHere(chatId);
}

/** What was here returns at once; the service then says what is there now. */
function loadAgain(chat: Chat): void {
  const { setMessages, upsertChat } = useChatStore.getState();
  upsertChat(chat);
  setMessages(chat.id, chat.messages ?? []);
  scheduleMessageRecovery(chat.id);
}
