/** Puts a loaded chat list into the store. What has happened since the list was requested stays. */

import { invalidateMessagesCache } from '../api/message-pages';
import { clearChatMessageCache } from '../cache/chat-cache';
import type { Moment } from '../moment';
import type { Chat } from '../records/chat';
import { isEncryptedText } from '../secret/cipher';
import { decryptSecretPreview, HIDDEN_PREVIEW } from '../secret/prepare-messages';
import { withDeletedEnd } from '../stores/chat-merge';
import { findChat, isCountedSince, patchChat, useChatStore } from '../stores/chat-store';
import { tellMessagesRemoved } from '../stores/removal-news';
import { hasFieldsOf } from '../text/same-data';

/** Chats by their ids. */
export type ChatTable = ReadonlyMap<string, Chat>;

export const byId = (chats: readonly Chat[]): ChatTable => new Map(chats.map((chat) => [chat.id, chat]));

/** Shows the list of the device. Rows that are `drawn` already keep their records, which spares them a second drawing. */
export function showStoredChats(chats: readonly Chat[], drawn: ChatTable): void {
  put(chats, drawn);
}

/** The chats as they were when the list was requested. */
interface Before {
  askedAt: Moment;
  chats: ChatTable;
}

/** Shows the list of the service. */
export function showServerChats(listed: readonly Chat[], { askedAt, chats: before }: Before, drawn: ChatTable): void {
  const known = byId(useChatStore.getState().chats);
  const chats = listed.map((chat) => {
    const now = known.get(chat.id);
    if (!now) return chat;
    const next = withoutDeleted(chat, now, before.get(chat.id));
    // Messages that came, or were read, since the request are not in the count of the list.
    return isCountedSince(askedAt, chat.id) ? { ...next, unread: now.unread } : next;
  });
  const isListed = new Set(listed.map(({ id }) => id));
  const joined = [...known.values()].filter(({ id }) => !isListed.has(id) && !before.has(id));
  put([...joined, ...chats], drawn, askedAt);
  for (const { id, messages } of chats) {
    // Only chats that have lost their end come with messages.
    const gone = messages && known.get(id)?.messages?.filter((message) => !messages.includes(message));
    if (gone?.length) tellMessagesRemoved({ chatId: id, messageIds: gone.map((message) => message.id) });
  }
}

/** A last message from before the request that the list lacks was deleted on the service. */
function withoutDeleted(listed: Chat, now: Chat, then?: Chat): Chat {
  if (!then || now.lastMessageId !== then.lastMessageId) return listed;
  const chat = withDeletedEnd(now, listed);
  if (chat !== listed) {
    invalidateMessagesCache(chat.id);
    void clearChatMessageCache(chat.id);
  }
  return chat;
}

function put(chats: readonly Chat[], drawn: ChatTable, askedAt?: Moment): void {
  const known = byId(useChatStore.getState().chats);
  const shown = chats.map((chat) => {
    const next = withReadablePreview(chat, known.get(chat.id));
    const row = drawn.get(chat.id);
    return row && hasFieldsOf(row, next) ? row : next;
  });
  useChatStore.getState().setChats(shown, askedAt);
  // The list does not wait for this.
  for (const chat of chats) if (isEncryptedText(chat.preview)) void showSecretPreview(chat);
}

/** The service has only the encrypted text of a secret chat, and the browser's cache has no text at all. */
const isPreviewHidden = ({ kind, preview, lastMessageId }: Chat): boolean =>
  kind === 'secret' && lastMessageId !== undefined && (!preview || isEncryptedText(preview));

export function withReadablePreview(chat: Chat, known?: Chat): Chat {
  if (!isPreviewHidden(chat)) return chat;
  const isSameMessage = known !== undefined && known.lastMessageId === chat.lastMessageId;
  return { ...chat, preview: isSameMessage ? known.preview : HIDDEN_PREVIEW };
}

async function showSecretPreview(secretChat: Chat): Promise<void> {
  const { id, lastMessageId, preview } = await decryptSecretPreview(secretChat);
  if (findChat(id)?.lastMessageId === lastMessageId) patchChat(id, { preview });
}
