import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';

/** The chat that has this message among its loaded ones. */
export const findChatOfMessage = (messageId: string): Chat | undefined =>
  useChatStore.getState().chats.find(({ messages = [] }) => messages.some(({ id }) => id === messageId));
