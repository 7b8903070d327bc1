/**
 * Follows messages that are also shown outside of their list: in quotes, pins, posts of the feed, results of a search. They
 * need not be loaded. Quotes and pins are part of the chat store, and corrected here.
 */

import type { Message, ReplyInfo } from '../records/message';
import { prepareMessages } from '../secret/prepare-messages';
import { findChat, findMessage, messagesOf, patchChat, useChatStore } from '../stores/chat-store';
import { onMessagesRemoved } from '../stores/removal-news';
import { afterRemoval } from '../stores/remove-while';
import { getSignedInUserId } from '../stores/signed-in-user';
import { isSameData } from '../text/same-data';
import { inChatOrder } from './chat-event-queue';
import { readDeleteEvent, readMessageEvent } from './event-readers';
import { addSocketHandlers, SOCKET_EVENTS } from './realtime-sync';

export interface MessageNews {
  chatId: string;
  /** The message with its new words. Missing when messages were deleted. */
  edited?: Message;
  isGone: (messageId: string) => boolean;
}

type Listener = (news: MessageNews) => void;

const listeners = new Set<Listener>();

/** Returns a function that stops it. */
export function followMessages(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** The copies as their messages are now. `correct` takes over the new words. */
export const withNews = <Copy extends { id: string }>(
  copies: readonly Copy[],
  { edited, isGone }: MessageNews,
  correct: (copy: Copy, message: Message) => Copy,
): Copy[] =>
  copies
    .filter(({ id }) => !isGone(id))
    .map((copy) => (edited && copy.id === edited.id ? correct(copy, edited) : copy));

addSocketHandlers({
  [SOCKET_EVENTS.MESSAGE_EDIT_EVENT]: inChatOrder(handleEdit),
  [SOCKET_EVENTS.MESSAGE_DELETE_EVENT]: inChatOrder(handleDeletion),
  [SOCKET_EVENTS.MESSAGE_OPERATION_EVENT]: inChatOrder(handleDeletion),
});

onMessagesRemoved(async ({ chatId, messageIds }) => {
  // The service may keep what the user deletes here.
  await Promise.all(messageIds?.map(afterRemoval) ?? []);
  tell({ chatId, isGone: (id) => !messageIds || (messageIds.includes(id) && !findMessage(chatId, id)) });
});

async function handleEdit(payload: unknown): Promise<void> {
  const event = readMessageEvent(payload, getSignedInUserId());
  // Reactions, votes and steps of a live position are edits, too.
  if (!event?.message.editedAt) return;
  const { chatId, message } = event;
  const [edited = message] = await prepareMessages(chatId, [message]);
  const { id: editedId, text } = edited;
  changeQuotes(chatId, editedId, (quote) => ({ ...quote, text }));
  // The pins of a secret chat stay encrypted, as the service sends them.
  const pinnedMessages = findChat(chatId)?.pinnedMessages?.map((pin) =>
    pin.id === editedId ? { ...pin, body: message.text } : pin,
  );
  if (pinnedMessages) patchChat(chatId, { pinnedMessages });
  tell({ chatId, edited, isGone: () => false });
}

/** The service goes on quoting what was deleted for one person alone. */
function handleDeletion(payload: unknown): void {
  const event = readDeleteEvent(payload);
  if (event && !event.deletedForMe) changeQuotes(event.chatId, event.messageId, () => undefined);
}

function changeQuotes(chatId: string, messageId: string, change: (quote: ReplyInfo) => ReplyInfo | undefined): void {
  for (const { id, replyTo: quote } of messagesOf(chatId)) {
    const replyTo = quote?.id === messageId ? change(quote) : quote;
    if (!isSameData(replyTo, quote)) useChatStore.getState().patchMessage(chatId, id, { replyTo });
  }
}

function tell(news: MessageNews): void {
  for (const listener of listeners) listener(news);
}
