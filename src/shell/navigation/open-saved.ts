import type { Chat } from '../../core/records/chat';
import { SAVED_PLACEHOLDER_CHAT_ID } from '../../core/records/chat-id';
import { useChatStore } from '../../core/stores/chat-store';
import { openChat } from './open-chat';

const PLACEHOLDER: Chat = {
  id: SAVED_PLACEHOLDER_CHAT_ID,
  kind: 'dm',
  name: 'Избранное',
  initials: 'ИЗ',
  color: { bg: 'rgba(0,117,255,0.14)', fg: '#0075FF' },
  saved: true,
  messages: [],
  preview: 'Сохранённые сообщения',
  time: '',
  unread: 0,
  pinned: false,
};

/** Opens the chat with the saved messages. On first use, the chat is created in the background. */
export async function openSavedMessages(): Promise<void> {
  const { chats, upsertChat } = useChatStore.getState();
  const saved = chats.find((chat) => chat.saved && chat.id !== SAVED_PLACEHOLDER_CHAT_ID);
  if (saved) return openChat(saved.id);

  upsertChat(PLACEHOLDER);
  openChat(PLACEHOLDER.id);
  try {
    const { materializePendingChat } = await import('../../composer/sending/real-chat');
    await materializePendingChat(PLACEHOLDER.id);
  } catch {
    // The placeholder stays open, and the first message creates the chat.
  }
}
