import { useChatStore } from '../core/stores/chat-store';

/** Unread messages of all chats together. */
export const useUnreadCount = (): number =>
  useChatStore(({ chats }) => chats.reduce((sum, chat) => sum + (chat.unread || 0), 0));
