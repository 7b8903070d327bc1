/** Ids of chats that do not exist on the service yet. The ids of the service are digits. */

import { normalizeLogin } from './official-accounts';
import type { Chat } from './chat';

const PEER = 'peer:';

/** The id of the saved messages until their chat exists on the service. */
export const SAVED_PLACEHOLDER_CHAT_ID = 'saved:pending';

/** The id of the private chat with a person until its first message. */
export const peerChatId = (userId: string): string => `${PEER}${userId}`;

/** The person of a placeholder chat. Undefined for all other chats. */
export const userOfPlaceholder = (chatId: string): string | undefined =>
  chatId.startsWith(PEER) ? chatId.slice(PEER.length) : undefined;

/** Whether the chat will be created with its first message. */
export const isPlaceholderId = (chatId: string): boolean =>
  chatId === SAVED_PLACEHOLDER_CHAT_ID || chatId.startsWith(PEER);

/** The id that a chat had before its first message. Only private chats and saved messages start as placeholders. */
export function placeholderOf({ kind, saved, peerId }: Pick<Chat, 'kind' | 'saved' | 'peerId'>): string | undefined {
  if (kind !== 'dm') return undefined;
  if (saved) return SAVED_PLACEHOLDER_CHAT_ID;
  return peerId && peerChatId(peerId);
}

/** An id that stays the same when the first message creates the chat. */
export const lastingIdOf = (chat: Pick<Chat, 'id' | 'kind' | 'saved' | 'peerId'>): string =>
  placeholderOf(chat) ?? chat.id;

/** The id of a bot that the user has not started. */
export const botPreviewId = (botId: string): string => `bot:${botId}`;

/** The id of an official account that the user has no chat with. */
export const officialChatId = (login: string): string => `system:${normalizeLogin(login)}`;
