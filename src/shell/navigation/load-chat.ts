/** Records of chats that are not in the list. */

import { errorStatus } from '../../core/api/api-errors';
import { getChat } from '../../core/api/chats-api';
import { getPublicChatPreview } from '../../core/api/public-chats';
import type { Chat } from '../../core/records/chat';
import { publicPreviewToChat } from '../../core/records/public-preview';
import { watchSignedInUser } from '../../core/stores/signed-in-user';
import { findChat, useChatStore } from '../../core/stores/chat-store';

/** The user's own record of a chat, else what everybody may see of it; null for a private chat of others. */
export async function openChatOrPublicPreview(chatId: string): Promise<Chat | null> {
  const own = await getChat(chatId).catch(() => null);
  if (own && own.isMember !== false) return own;
  const preview = await getPublicChatPreview(chatId);
  const isOpen = preview.visibility === 'public' || preview.isMember === true;
  return isOpen && String(preview.id) === chatId ? publicPreviewToChat(preview) : null;
}

/** Takes a chat into the store; one that the user has not joined stays a preview, whatever was known of it. */
export function takeChat(chat: Chat): void {
  const { upsertChat, setChatMembership } = useChatStore.getState();
  upsertChat(chat);
  if (chat.publicPreview && chat.isMember === false) setChatMembership(chat.id, false);
}

/**
 * Gives a chat that was opened by its id alone its name and kind. False when there is no such chat for this user;
 * without an answer it stays as it is, until the next chat list tells more.
 */
export async function loadUnknownChat(chatId: string): Promise<boolean> {
  const isSameUser = watchSignedInUser();
  const isWanted = () => isSameUser() && (findChat(chatId) ?? useChatStore.getState().activeChatId === chatId);
  try {
    const chat = await openChatOrPublicPreview(chatId);
    if (chat && isWanted()) takeChat(chat);
    return chat !== null || !isSameUser();
  } catch (error) {
    return errorStatus(error) === undefined || !isSameUser();
  }
}
