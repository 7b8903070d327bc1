import { findChatWith } from '../../chats/direct-chat';
import { readPeerRecord } from '../../core/api/people-api';
import type { Chat } from '../../core/records/chat';
import { peerChatId } from '../../core/records/chat-id';
import { createPeerPlaceholder } from '../../core/records/peer-placeholder';
import { transformUser } from '../../core/records/transform-user';
import { findChat, patchChat, useChatStore } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { openChat } from './open-chat';
import { openSavedMessages } from './open-saved';
import { readShownName } from '../../core/text/shown-name';

/** Opens the chat with a person. A placeholder is shown until the first message creates the chat. */
export function openChatWith(userId: string, known: Partial<Chat> = {}): void {
  // The chat with oneself is the saved messages.
  if (userId === getSignedInUserId()) return void openSavedMessages();
  const chat = findChatWith(userId) ?? createPeerPlaceholder(userId, known);
  if (!findChat(chat.id)) useChatStore.getState().upsertChat(chat);
  openChat(chat.id);
}

/** Loads the name of a placeholder's person. The device may have stored the placeholder without the name. */
export async function namePlaceholder(userId: string): Promise<void> {
  try {
    const { name, initials, avatar, username } = transformUser(await readPeerRecord(userId));
    patchChat(peerChatId(userId), { name: readShownName(name), initials, avatar, login: username });
  } catch {
    // The user can write in the chat even without the name.
  }
}
