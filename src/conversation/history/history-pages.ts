/** Loads pages of the open chat's history and prepares them for the screen. */

import {
  getMessageContext,
  getMessageRecoveryPage,
  getMessages,
  type MessagesPage,
} from '../../core/api/message-pages';
import { getPublicChatMessages, publicHistoryHandle } from '../../core/api/public-chats';
import { prepareMessages } from '../../core/secret/prepare-messages';
import { findChat, useChatStore, withChangesSince } from '../../core/stores/chat-store';

export interface HistoryPart {
  /** Limits the page to this topic. */
  topicId?: string | null;
  /** Asks for the comments on this channel post in place of the chat's own messages. */
  parentMessageId?: string | null;
}

/** The newest page, or the one before a cursor. */
export async function fetchHistoryPage(
  chatId: string,
  cursor: string | null,
  topicId: string | null,
): Promise<MessagesPage> {
  const handle = publicHandle(chatId);
  return prepare(chatId, handle ? getPublicChatMessages(handle, cursor) : getMessages(chatId, cursor, { topicId }));
}

/** The same page, but never from a cache. Used to find missed messages. */
export async function fetchRecoveryPage(
  chatId: string,
  cursor: string | null,
  part: HistoryPart,
): Promise<MessagesPage> {
  const handle = part.parentMessageId ? null : publicHandle(chatId);
  return prepare(chatId, handle ? getPublicChatMessages(handle, cursor) : getMessageRecoveryPage(chatId, cursor, part));
}

/** The messages around a given one. For a comment, these are comments on the same post. */
export const fetchContextPage = (chatId: string, messageId: string, topicId: string | null): Promise<MessagesPage> =>
  prepare(chatId, getMessageContext(chatId, messageId, { topicId }));

/** Puts a page into its chat. A loaded message that is missing from the page was deleted, and disappears. */
export function showHistoryPage(chatId: string, part: HistoryPart, page: MessagesPage): void {
  const { prevCursor, askedAt, newestKnownId } = page;
  const hasOlder = prevCursor !== null;
  // The page may have waited for the reader, and all of its messages may be gone by now.
  const messages = askedAt ? withChangesSince(askedAt, page.messages) : page.messages;
  if (messages.length === 0 && hasOlder) return;
  const { topicId, parentMessageId } = part;
  const { replaceLatestMessages, replaceThreadMessages } = useChatStore.getState();
  const window = { newestKnownId, allowsGap: true };
  if (!parentMessageId) replaceLatestMessages(chatId, messages, hasOlder, { topicId, ...window });
  else replaceThreadMessages(chatId, parentMessageId, messages, hasOlder, window);
}

function publicHandle(chatId: string): string | null {
  const chat = findChat(chatId);
  return chat ? publicHistoryHandle(chat) : null;
}

async function prepare(chatId: string, request: Promise<MessagesPage>): Promise<MessagesPage> {
  const page = await request;
  return { ...page, messages: await prepareMessages(chatId, page.messages) };
}
