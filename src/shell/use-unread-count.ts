import { useChatStore } from '../core/stores/chat-store';

/** The number of unread messages in all chats. */
export const useUnreadCount = (): number =>
  useChatStore(({ chats }) => chats.reduce((sum, chat) => sum + (chat.unread || 0), 0));
