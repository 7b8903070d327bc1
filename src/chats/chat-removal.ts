/** Deletes and leaves chats, and clears the saved messages. The user confirms each action first. */

import { clearChatHistory, deleteChat, leaveChat } from '../core/api/chat-actions-api';
import { invalidateMessagesCache } from '../core/api/message-pages';
import { clearHere } from '../core/realtime/chat-events';
import { scheduleMessageRecovery } from '../core/realtime/message-recovery';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isAfterEnd } from '../core/stores/chat-merge';
import {
  chatChanges,
  findChat,
  messageChanges,
  messagesOf,
  noteOwnMove,
  useChatStore,
} from '../core/stores/chat-store';
import { isLocalOnlyMessage } from '../core/stores/message-merge';
import { REMOVED } from '../core/stores/record-changes';
import { isNumericId, newestMessageId } from '../core/text/ids';
import { askToConfirm } from '../ui/layers/confirm-action';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { toastChatsRefusal, toastRefusal } from '../ui/layers/refusals';

type OnRemoved = (chatId: string) => void;

/** Such a chat is deleted for everybody. The user can only leave other chats. */
const isDeletableChat = (chat: Chat): boolean => isDirectChat(chat) || chat.kind === 'bot' || chat.myRole === 'owner';

export async function confirmAndDeleteChat(chat: Chat, onRemoved?: OnRemoved): Promise<void> {
  const question = isDeletableChat(chat) ? deleteQuestion(chat) : leaveQuestion(chat);
  if (await askToConfirm(question)) await deleteOrLeaveChat(chat, onRemoved);
}

const deleteQuestion = (chat: Chat) => ({
  title: 'Удалить чат?',
  // A person may have two chats with the user.
  subject: chat.kind === 'secret' ? `${nameOf(chat)} (секретный чат)` : nameOf(chat),
  message: 'Чат и вся переписка будут удалены у всех участников. Действие нельзя отменить.',
  confirmLabel: 'Удалить у всех',
});

/** Of namesakes, only the login tells who is meant. */
const nameOf = ({ name, login }: Chat): string =>
  login && useChatStore.getState().chats.some((one) => one.name === name && one.login !== login)
    ? `${name} (@${login})`
    : name;

const leaveQuestion = (chat: Chat) => ({
  title: 'Выйти из чата?',
  subject: chat.name,
  message: `Вы выйдете из чата. Вернуться можно будет по приглашению или ссылке.${unsentLoss([chat])}`,
  confirmLabel: 'Выйти',
});

/** Leaving cancels what is still on its way, such as a farewell with a photo. */
const unsentLoss = (chats: readonly Chat[]): string =>
  chats.some(({ id }) => messagesOf(id).some(isLocalOnlyMessage)) ? ' Неотправленные сообщения никто не получит.' : '';

export async function deleteOrLeaveChat(chat: Chat, onRemoved?: OnRemoved): Promise<void> {
  if ((await removeChats([chat], onRemoved)).length > 0) return;
  const gone = isDeletableChat(chat) ? 'Чат удалён у всех участников' : 'Вы вышли из чата';
  showInAppToast({ title: chat.name || 'Чат', body: gone, tone: 'success' });
}

/** Asks once for all selected chats. */
export async function confirmBulkDelete(
  chatIds: readonly string[],
  onConfirmed: () => void,
  onRemoved?: OnRemoved,
): Promise<void> {
  const title = chatIds.length > 1 ? `Удалить ${chatIds.length} чата(ов)?` : 'Удалить чат?';
  const chats = chatIds.flatMap((chatId) => findChat(chatId) ?? []);
  const message = describeRemoval(chats) + unsentLoss(chats);
  if (!(await askToConfirm({ title, message, confirmLabel: 'Удалить' }))) return;
  onConfirmed();
  await deleteSelectedChats(chatIds, onRemoved);
}

/** Names the chats that others lose, too. */
function describeRemoval(chats: readonly Chat[]): string {
  const deleted = chats.filter(isDeletableChat).map((chat) => `«${nameOf(chat)}»`);
  if (deleted.length === 0) return 'Вы выйдете из выбранных чатов. Вернуться можно будет по приглашению или ссылке.';
  const others = deleted.length < chats.length ? ' Из остальных чатов вы выйдете.' : '';
  const willBe = deleted.length > 1 ? 'Будут удалены' : 'Будет удалён';
  return `${willBe} у всех участников: ${deleted.join(', ')}.${others} Действие нельзя отменить.`;
}

export async function deleteSelectedChats(chatIds: readonly string[], onRemoved?: OnRemoved): Promise<void> {
  await removeChats(
    chatIds.flatMap((chatId) => findChat(chatId) ?? []),
    onRemoved,
  );
}

/**
 * Removes all chats at once, because the user may close the page directly after. Chats that the service refuses to remove
 * return to the list, and the user sees the reason. Resolves with them.
 */
async function removeChats(chats: readonly Chat[], onRemoved?: OnRemoved): Promise<Chat[]> {
  noteOwnMove();
  const errors: unknown[] = [];
  const kept = await Promise.all(
    chats.map(async (chat) => {
      try {
        await removeChat(chat);
        onRemoved?.(chat.id);
        return [];
      } catch (error) {
        errors.push(error);
        return [chat];
      }
    }),
  );
  if (errors.length > 0) toastChatsRefusal('Не удалось удалить', kept.flat(), errors[0]);
  return kept.flat();
}

async function removeChat(chat: Chat): Promise<void> {
  // A chat without a numeric id exists only on this device.
  if (!isNumericId(chat.id)) {
    useChatStore.getState().removeChat(chat.id);
    return;
  }
  const send = () => (isDeletableChat(chat) ? deleteChat(chat.id) : leaveChat(chat.id, getSignedInUserId() ?? ''));
  await chatChanges.make([chat.id], REMOVED, send);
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
  const lastId = newestIdIn(chat.id);
  await clearHere(chat.id);
  try {
    // Requests that were already running may have brought messages back, so they are removed once more.
    await clearHistory(chat.id, lastId);
  } catch (error) {
    loadAgain(chat);
    toastRefusal('Не удалось очистить историю', error);
  }
}

/**
 * Deletes the messages of a chat for everybody, first on the service and then on this device. Those newer than the last one
 * have come since, and stay. Fails when the service refuses.
 */
export async function clearHistory(chatId: string, lastId = newestIdIn(chatId)): Promise<void> {
  await clearChatHistory(chatId);
  const isNews = (id = '') => isAfterEnd(id, lastId);
  if (!isNews(newestIdIn(chatId))) return clearHere(chatId);
  const { messages = [], pinnedMessages = [] } = findChat(chatId) ?? {};
  const ids = [...messages, ...pinnedMessages].map(({ id }) => id);
  invalidateMessagesCache(chatId);
  useChatStore.getState().removeMessages(
    chatId,
    ids.filter((id) => isNumericId(id) && !isNews(id)),
  );
}

const newestIdIn = (chatId: string): string | undefined =>
  newestMessageId([...messagesOf(chatId), { id: findChat(chatId)?.lastMessageId ?? '' }]) ?? undefined;

/** Restores the messages at once, and then loads the current ones from the service. */
function loadAgain(chat: Chat): void {
  const { setMessages, upsertChat } = useChatStore.getState();
  const { id } = chat;
  const messages = (chat.messages ?? []).filter((message) => !isLocalOnlyMessage(message));
  // Pages that were requested before the clearing may show these messages again.
  for (const message of messages) messageChanges.note(message.id, () => message);
  upsertChat(chat);
  setMessages(id, messages);
  scheduleMessageRecovery(id);
}
