/** Pages of the open chat's history, ready to be shown. */

import {
  getMessageContext,
  getMessageRecoveryPage,
  getMessages,
  type MessagesPage,
} from '../../core/api/message-pages';
import { getPublicChatMessages, publicHistoryHandle } from '../../core/api/public-chats';
import { prepareMessages } from '../../core/secret/prepare-messages';
import { findChat, useChatStore } from '../../core/stores/chat-store';

export interface HistoryPart {
  /** Only the messages of this topic. */
  topicId?: string | null;
  /** The comments of this channel post in place of the chat's own messages. */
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

/** The same past every cache, to find out what was missed. */
export async function fetchRecoveryPage(
  chatId: string,
  cursor: string | null,
  part: HistoryPart,
): Promise<MessagesPage> {
  const handle = part.parentMessageId ? null : publicHandle(chatId);
  return prepare(chatId, handle ? getPublicChatMessages(handle, cursor) : getMessageRecoveryPage(chatId, cursor, part));
}

/** The messages around one; those of its thread when it is a comment. */
export const fetchContextPage = (chatId: string, messageId: string, topicId: string | null): Promise<MessagesPage> =>
  prepare(chatId, getMessageContext(chatId, messageId, { topicId }));

/** Puts a page into its chat. Of the messages that it covers, those that it lacks were deleted meanwhile. */
export function showHistoryPage(chatId: string, part: HistoryPart, { messages, prevCursor }: MessagesPage): void {
  if (messages.length === 0) return;
  const { topicId, parentMessageId } = part;
  const { replaceLatestMessages, replaceThreadMessages } = useChatStore.getState();
  const hasOlder = prevCursor !== null;
  if (!parentMessageId) replaceLatestMessages(chatId, messages, hasOlder, { topicId, allowsGap: true });
  else replaceThreadMessages(chatId, parentMessageId, messages, hasOlder, { allowsGap: true });
}

function publicHandle(chatId: string): string | null {
  const chat = findChat(chatId);
  return chat ? publicHistoryHandle(chat) : null;
}

async function prepare(chatId: string, request: Promise<MessagesPage>): Promise<MessagesPage> {
  const page = await request;
  return { ...page, messages: await prepareMessages(chatId, page.messages) };
}
