/** The chat with a person. */

import type { Chat } from '../core/records/chat';
import { isPlaceholderId } from '../core/records/chat-id';
import { isDirectChat } from '../core/records/chat-rights';
import { createPeerPlaceholder } from '../core/records/peer-placeholder';
import { useChatStore } from '../core/stores/chat-store';

/** The private or secret chat with a person, if there is one. */
export const findChatWith = (userId: string): Chat | undefined =>
  useChatStore.getState().chats.find((chat) => chat.peerId === userId && isDirectChat(chat));

/** The private chat with a person. Without one, an empty chat that the first message creates on the service. */
export function findDirectChat(userId: string, known?: Partial<Chat>): Chat {
  const existing = useChatStore
    .getState()
    .chats.find(({ id, kind, peerId, saved }) => kind === 'dm' && peerId === userId && !saved && !isPlaceholderId(id));
  return existing ?? createPeerPlaceholder(userId, known);
}
