import { SAVED_PLACEHOLDER } from '../../core/records/saved-placeholder';
import { useChatStore } from '../../core/stores/chat-store';
import { openChat } from './open-chat';

/** Opens the chat with the saved messages. On first use, the chat is created in the background. */
export async function openSavedMessages(): Promise<void> {
  const { chats, upsertChat } = useChatStore.getState();
  const saved = chats.find((chat) => chat.saved && chat.id !== SAVED_PLACEHOLDER.id);
  if (saved) return openChat(saved.id);

  upsertChat(SAVED_PLACEHOLDER);
  openChat(SAVED_PLACEHOLDER.id);
  try {
    const { materializePendingChat } = await import('../../composer/sending/real-chat');
    await materializePendingChat(SAVED_PLACEHOLDER.id);
  } catch {
    // The placeholder stays open, and the first message creates the chat.
  }
}
