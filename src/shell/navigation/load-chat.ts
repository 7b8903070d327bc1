/** Loads chats that are not in the list. */

import { errorStatus } from '../../core/api/api-errors';
import { getChat } from '../../core/api/chats-api';
import { getPublicChatPreview } from '../../core/api/public-chats';
import type { Chat } from '../../core/records/chat';
import { publicPreviewToChat } from '../../core/records/public-preview';
import { findChat, useChatStore } from '../../core/stores/chat-store';

/** The user's own record of the chat, or the public one. Null for a private chat that the user does not belong to. */
export async function openChatOrPublicPreview(chatId: string): Promise<Chat | null> {
  const own = await getChat(chatId).catch(() => null);
  if (own && own.isMember !== false) return own;
  const preview = await getPublicChatPreview(chatId);
  const isOpen = preview.visibility === 'public' || preview.isMember === true;
  return isOpen && String(preview.id) === chatId ? publicPreviewToChat(preview) : null;
}

/** Puts a chat into the store. A chat that the user has not joined stays a preview. */
export function takeChat(chat: Chat): void {
  const { upsertChat, setChatMembership } = useChatStore.getState();
  upsertChat(chat);
  if (chat.publicPreview && chat.isMember === false) setChatMembership(chat.id, false);
}

/**
 * Loads the name and kind of a chat that was opened by its id. Returns false if the user has no such chat. If the
 * request fails, the chat stays until the next list.
 */
export async function loadUnknownChat(chatId: string): Promise<boolean> {
  const isWanted = () => findChat(chatId) ?? useChatStore.getState().activeChatId === chatId;
  try {
    const chat = await openChatOrPublicPreview(chatId);
    if (chat && isWanted()) takeChat(chat);
    return chat !== null;
  } catch (error) {
    return errorStatus(error) === undefined;
  }
}
