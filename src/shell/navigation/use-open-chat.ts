import { useEffect, useRef } from 'react';
import { endOpening } from '../../core/opening';
import { onChatsLoaded } from '../../core/realtime/chat-list-loader';
import type { Chat } from '../../core/records/chat';
import { placeholderOf, SAVED_PLACEHOLDER_CHAT_ID, userOfPlaceholder } from '../../core/records/chat-id';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { isNumericId } from '../../core/text/ids';
import { readShell, type ShellState, shownChatId, useShellStore } from '../shell-state';
import { showAddress } from './address';
import { loadUnknownChat } from './load-chat';
import { dropUnknownChat, NO_ACCESS_TEXT } from './open-chat';
import { showMessageLinkToast } from './open-message';
import { namePlaceholder, openChatWith } from './open-person';
import { openSavedMessages } from './open-saved';

/** Keeps the open chat, its record and the address consistent. */
export function useOpenChat(isSignedIn: boolean, isListLoading: boolean): void {
  const chatId = useShellStore(shownChatId);
  const name = useChatStore(({ chats }) => chats.find(({ id }) => id === chatId)?.name);
  const isKnown = name !== undefined;
  /** The name stays when the chat on screen is deleted. */
  const shown = useRef({ chatId, name });

  useEffect(announceShownChat, []);

  useEffect(() => {
    if (isKnown || shown.current.chatId !== chatId) shown.current = { chatId, name };
  }, [chatId, isKnown, name]);

  // Whatever else the user was waiting for must not take this screen away.
  const route = useShellStore((state) => state.route);
  useEffect(
    () => () => {
      if (!hasGotId(chatId)) endOpening();
    },
    [chatId, route],
  );

  useEffect(() => {
    if (isSignedIn && chatId && !isKnown && !isListLoading) void restoreChat(chatId, shown.current.name);
    // A link may name the chat in another way, or contain a message that is already being opened.
    if (isKnown) showAddress({ replace: true });
  }, [isSignedIn, chatId, isKnown, isListLoading]);

  const placeholderUserId = chatId && isKnown ? userOfPlaceholder(chatId) : undefined;
  useEffect(() => {
    if (isSignedIn && placeholderUserId) void namePlaceholder(placeholderUserId);
  }, [isSignedIn, placeholderUserId]);

  useEffect(() => onChatsLoaded(closeLostChat), []);
}

/** Whether the same chat is still on screen, and its first message has only given it another id. */
function hasGotId(chatId: string | null): boolean {
  const shown = findChat(shownChatId(readShell()) ?? '');
  return shown !== undefined && shown.id !== chatId && placeholderOf(shown) === chatId;
}

/** The user may have lost a chat while the connection was down. The next list then lacks the chat. */
async function closeLostChat(listed: readonly Chat[]): Promise<void> {
  const chatId = readShell().activeChatId ?? '';
  const chat = findChat(chatId);
  const isVisit = chat?.publicPreview === true && chat.isMember === false;
  if (!chat || isVisit || !isNumericId(chatId) || listed.some(({ id }) => id === chatId)) return;
  if (!(await loadUnknownChat(chatId))) dropUnknownChat(chatId, chat.name);
}

/** Tells the rest of the app which chat is on screen. No other code may set this. */
function announceShownChat(): () => void {
  const { setActiveChatId } = useChatStore.getState();
  const announce = (shell: ShellState) => setActiveChatId(shownChatId(shell));
  announce(readShell());
  const stop = useShellStore.subscribe(announce);
  return () => {
    stop();
    setActiveChatId(null);
  };
}

/** Opens a chat that is in the address but not in the list. It has a name if it was on screen before. */
async function restoreChat(chatId: string, shownName?: string): Promise<void> {
  const userId = userOfPlaceholder(chatId);
  if (userId !== undefined) return openChatWith(userId);
  if (chatId === SAVED_PLACEHOLDER_CHAT_ID) return openSavedMessages();
  const { messageNavigation } = readShell();
  if (await loadUnknownChat(chatId)) return;
  if (findChat(chatId) || readShell().activeChatId !== chatId) return;
  dropUnknownChat(chatId, shownName);
  if (messageNavigation && !shownName) showMessageLinkToast(NO_ACCESS_TEXT);
}
