/** Ids of chats that the service does not know yet. Its own are digits. */

import { normalizeLogin } from './official-accounts';
import type { Chat } from './chat';

const PEER = 'peer:';

/** Stands for the saved messages until their chat exists on the server. */
export const SAVED_PLACEHOLDER_CHAT_ID = 'saved:pending';

/** Stands for the private chat with a person until somebody has written in it. */
export const peerChatId = (userId: string): string => `${PEER}${userId}`;

/** The person whose chat a placeholder stands for; nothing for any other chat. */
export const userOfPlaceholder = (chatId: string): string | undefined =>
  chatId.startsWith(PEER) ? chatId.slice(PEER.length) : undefined;

/** Whether the chat becomes real with its first message. */
export const isPlaceholderId = (chatId: string): boolean =>
  chatId === SAVED_PLACEHOLDER_CHAT_ID || chatId.startsWith(PEER);

/** What has stood for a chat until its first message; only chats of two begin so. */
export function placeholderOf({ kind, saved, peerId }: Pick<Chat, 'kind' | 'saved' | 'peerId'>): string | undefined {
  if (kind !== 'dm') return undefined;
  if (saved) return SAVED_PLACEHOLDER_CHAT_ID;
  return peerId && peerChatId(peerId);
}

/** A bot that the user has not started. */
export const botPreviewId = (botId: string): string => `bot:${botId}`;

/** An account of the service that the user has no chat with. */
export const officialChatId = (login: string): string => `system:${normalizeLogin(login)}`;
