/** Loads chats that are not in the list. */

import { isRefused } from '../../core/api/api-errors';
import { getChat } from '../../core/api/chats-api';
import { getPublicChatPreview } from '../../core/api/public-chats';
import { nextChance } from '../../core/on-return';
import { isPageUntouched, loadForPress, whileAwaited } from '../../core/opening';
import type { Chat } from '../../core/records/chat';
import { publicPreviewToChat } from '../../core/records/public-preview';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { readShell } from '../shell-state';

/**
 * Loads what the user wants to open. A press is answered soon, if only with a failure. What has brought the user to the
 * page is worth waiting for: after any failure but a refusal, the service is asked again. Never resolves if the user has
 * gone on to something else meanwhile.
 */
export const loadToOpen = <T>(load: () => Promise<T>): Promise<T> =>
  isPageUntouched() ? whileAwaited((signal) => keepAsking(load, () => !signal.aborted)) : loadForPress(load);

/** Asks until the service has an answer, and no longer than it is awaited. */
async function keepAsking<T>(load: () => Promise<T>, isAwaited: () => boolean): Promise<T> {
  while (isAwaited()) {
    try {
      return await load();
    } catch (error) {
      if (isRefused(error)) throw error;
      await nextChance();
    }
  }
  return new Promise(() => {});
}

/** Use this to catch errors where a refusal only means that the user has to look elsewhere. */
export function noneIfRefused(error: unknown): null {
  if (isRefused(error)) return null;
  throw error;
}

/** The user's own record of the chat, or the public one. Null for a private chat that the user does not belong to. */
export async function openChatOrPublicPreview(chatId: string): Promise<Chat | null> {
  const own = await getChat(chatId).catch(noneIfRefused);
  if (own && own.isMember !== false) return own;
  const preview = await getPublicChatPreview(chatId).catch(noneIfRefused);
  const isOpen = preview?.visibility === 'public' || preview?.isMember === true;
  return isOpen && String(preview.id) === chatId ? publicPreviewToChat(preview) : null;
}

/** Puts a chat into the store. A chat that the user has not joined stays a preview. */
export function takeChat(chat: Chat): void {
  const { upsertChat, setChatMembership } = useChatStore.getState();
  upsertChat(chat);
  if (chat.publicPreview && chat.isMember === false) setChatMembership(chat.id, false);
}

/** Loads the name and kind of a chat that was opened by its id. Returns false if the user has no such chat. */
export async function loadUnknownChat(chatId: string): Promise<boolean> {
  const isWanted = () => findChat(chatId) ?? useChatStore.getState().activeChatId === chatId;
  // The chat is on screen already, so its record may come late.
  const isOpen = () => readShell().activeChatId === chatId;
  const chat = await keepAsking(() => openChatOrPublicPreview(chatId), isOpen);
  if (chat && isWanted()) takeChat(chat);
  return chat !== null;
}
