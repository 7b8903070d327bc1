import { isRefused, messageOf } from '../../core/api/api-errors';
import { isLeftHere } from '../../core/api/chat-actions-api';
import { returnToWriting } from '../../composer/return-to-writing';
import { emitAppEvent } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import { userOfPlaceholder } from '../../core/records/chat-id';
import { createPeerPlaceholder } from '../../core/records/peer-placeholder';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { shieldFromSecondPress } from '../../ui/second-press';
import { patchShell, readShell, shownChatId } from '../shell-state';
import { showAddress } from './address';
import { loadUnknownChat } from './load-chat';
import { preloadChat } from './preload-chat';

export const NO_ACCESS_TEXT = 'Не удалось открыть — нет доступа или чат не найден';

const LOST_TEXT = 'Чат удалён, или вы больше не его участник';

/** Only the service can say that the user has no access. Anything else is worth another attempt. */
export const whyNotOpened = (error: unknown): string =>
  isRefused(error) ? NO_ACCESS_TEXT : messageOf(error, 'Проверьте подключение и попробуйте ещё раз');

export interface OpenChatOptions {
  /** When the user leaves the chat, this screen opens again. */
  originRoute?: 'feed';
  /** Opens the comments of this post. */
  commentPostId?: string;
}

/** Opens a chat in the main pane; without an id, the chat list. */
export function openChat(chatId: string, { originRoute, commentPostId }: OpenChatOptions = {}): void {
  if (!chatId) closeChat();
  const known = findChat(chatId);
  const isUnknown = chatId !== '' && !known && userOfPlaceholder(chatId) === undefined;
  if (isUnknown) useChatStore.getState().upsertChat(unknownChat(chatId));
  if (chatId === shownChatId(readShell())) returnToWriting();
  const isVisitor = known?.publicPreview === true && known.isMember === false;
  if (!isVisitor) preloadChat(chatId);

  patchShell({
    route: 'chats',
    activeChatId: chatId || null,
    originRoute: originRoute ?? null,
    isFromServices: false,
    isSettingsDetailOpen: false,
    messageNavigation: null,
    initialCommentPostId: commentPostId,
    profileChat: null,
  });
  showAddress();
  // On a phone, the chat takes the place of what was pressed; in a wide window, the chat list that of the contacts.
  shieldFromSecondPress();
  if (chatId) emitAppEvent('chat-membership-check', { chatId });
  if (isUnknown && getSignedInUserId()) void loadRecord(chatId);
}

export function closeChat(): void {
  patchShell({ activeChatId: null, originRoute: null, messageNavigation: null });
  showAddress({ replace: true });
}

/** Keeps the chat open when its placeholder gets a real id. */
export function followReplacedChat(placeholderId: string, chatId: string): void {
  if (readShell().activeChatId !== placeholderId) return;
  patchShell({ activeChatId: chatId });
  showAddress({ replace: true });
}

/** Returns to the place where the chat was opened. */
export function backFromChat(): void {
  const { originRoute } = readShell();
  closeChat();
  patchShell({ route: originRoute ?? 'chats', profileChat: null });
  showAddress();
  // On a phone, another chat may lie where "back" was.
  shieldFromSecondPress();
}

/** Used until the record of a chat with a known id has loaded. */
const unknownChat = (id: string): Chat => ({
  ...createPeerPlaceholder('', { name: 'Чат', initials: 'Ч' }),
  id,
  peerId: undefined,
});

/** Removes a chat that does not exist for this user. If they were reading it, they learn why it closes. */
export function dropUnknownChat(chatId: string, shownName?: string): void {
  if (readShell().activeChatId === chatId) {
    closeChat();
    if (shownName && !isLeftHere(chatId)) showInAppToast({ title: shownName, body: LOST_TEXT });
  }
  useChatStore.getState().removeChat(chatId);
}

async function loadRecord(chatId: string): Promise<void> {
  if (await loadUnknownChat(chatId)) return;
  dropUnknownChat(chatId);
  showInAppToast({ id: 'chat-open-error', title: 'Таво.Чат', body: NO_ACCESS_TEXT, tone: 'error' });
}
