/** Handles the events about messages. */

import { invalidateMessagesCache } from '../api/message-pages';
import { socketApiRequest } from '../api/socket-request';
import type { Message } from '../records/message';
import { readOwnVotes, transformPoll } from '../records/transform-poll';
import { isUnreadable } from '../secret/cipher';
import { decryptSecretPreview, prepareMessages } from '../secret/prepare-messages';
import { getSignedInUserId } from '../stores/signed-in-user';
import { setArchived } from '../stores/chat-changes';
import { chatChanges, findChat, isTopicShown, messagesOf, receiveMessage, useChatStore } from '../stores/chat-store';
import { isNumericId } from '../text/ids';
import { asRecord } from '../text/values';
import { readEventChat } from './chat-events';
import { CHAT_ID, type MessageEvent, readDeleteEvent, readId, readMessageEvent } from './event-readers';
import { isPageForeground } from '../connection/foreground';
import { scheduleMessageRecovery } from './message-recovery';

/**
 * Adds a received message to the store, counts it as unread, and checks whether earlier messages were missed. The open
 * chat shows the messages of the store (`useShownMessages`).
 */
export async function handleMessageNew(payload: unknown): Promise<void> {
  const event = readMessageEvent(payload, getSignedInUserId());
  if (!event) return;
  const { chatId, parentMessageId } = event;
  const isRepeat = !noteMessage(event.message.id);

  const sentChat = event.chatRecord && readEventChat(event.chatRecord);
  const eventChat = sentChat && (await decryptSecretPreview(sentChat));
  if (eventChat && !findChat(chatId)) useChatStore.getState().upsertChat(eventChat);

  const message = await prepareMessage(event);
  const wasArchived = findChat(chatId)?.archived;
  invalidateMessagesCache(chatId);
  if (parentMessageId) {
    useChatStore.getState().addMessage(chatId, message);
    updateCommentCount(event);
    return;
  }
  const isNews = message.from === 'them' && !isRepeat;
  const { activeChatId, seesNewMessages } = useChatStore.getState();
  const isInSight = activeChatId === chatId && seesNewMessages && isTopicShown(message) && isPageForeground();
  const isSeen = isInSight && !isUnreadable(message);
  receiveMessage(chatId, message, { isUnread: isNews && !isSeen, chat: eventChat });
  if (isNews && wasArchived) returnFromArchive(chatId);
  scheduleMessageRecovery(chatId);
}

/** Shows the changed message. If it is not loaded, at most its row in the chat list changes. */
export async function handleMessageEdit(payload: unknown): Promise<void> {
  const event = readMessageEvent(payload, getSignedInUserId());
  if (!event) return;
  const message = await prepareMessage(event);
  invalidateMessagesCache(event.chatId);
  useChatStore.getState().replaceMessage(event.chatId, message.id, message);
}

export function handleMessageDelete(payload: unknown): void {
  const event = readDeleteEvent(payload);
  if (!event) return;
  invalidateMessagesCache(event.chatId);
  if (!event.deletedForMe) updateCommentCount(event);
  useChatStore.getState().removeMessage(event.chatId, event.messageId);
}

/** A group deleted a status: removes it from all messages. */
export function handleMessageStatusRemoved(payload: unknown): void {
  const event = asRecord(payload);
  const chatId = readId(event, ...CHAT_ID);
  const statusId = readId(event, 'statusId', 'status_id');
  if (!chatId || !statusId) return;
  invalidateMessagesCache(chatId);
  for (const { id, messageStatuses } of messagesOf(chatId)) {
    const left = messageStatuses?.filter((status) => String(status.id) !== statusId);
    if (left && left.length !== messageStatuses?.length) {
      useChatStore.getState().patchMessage(chatId, id, { messageStatuses: left });
    }
  }
}

export function handlePollUpdate(payload: unknown): void {
  const event = asRecord(payload);
  const poll = transformPoll(event.poll);
  const messageId = readId(event, 'messageId') || readId(asRecord(event.poll), 'messageId');
  if (!poll || !messageId) return;
  for (const chat of useChatStore.getState().chats) {
    const message = chat.messages?.find(({ id }) => id === messageId);
    if (!message) continue;
    invalidateMessagesCache(chat.id);
    // Events for everybody do not contain the user's choice. Events from the user's other devices do.
    const myOptionIds = readOwnVotes(asRecord(event.poll)) ?? message.poll?.myOptionIds ?? [];
    useChatStore.getState().updateMessagePoll(chat.id, messageId, { ...poll, myOptionIds });
    return;
  }
}

async function prepareMessage({ chatId, message }: MessageEvent): Promise<Message> {
  const [prepared] = await prepareMessages(chatId, [message]);
  return prepared ?? message;
}

function updateCommentCount(event: Pick<MessageEvent, 'chatId' | 'parentMessageId' | 'parentCommentCount'>): void {
  const { chatId, parentMessageId, parentCommentCount } = event;
  if (!parentMessageId || parentCommentCount === undefined) return;
  useChatStore.getState().patchMessage(chatId, parentMessageId, { commentCount: parentCommentCount });
}

/** A new message brings a chat back from the archive on every device, even if the chat is muted. */
function returnFromArchive(chatId: string): void {
  if (!isNumericId(chatId)) {
    useChatStore.getState().unarchiveChat(chatId);
    return;
  }
  const body = { chatIds: [Number(chatId)], action: 'unarchive' };
  const send = () => socketApiRequest({ method: 'PATCH', path: '/chats/bulk/archive', body });
  chatChanges.make([chatId], setArchived(false), send).catch(() => {
    // The next list from the service decides.
  });
}

const REMEMBERED_MESSAGES = 500;
const announced = new Set<string>();

/** Whether an event has lately told of this message. Others are here because a page had them. */
export const isAnnounced = (messageId: string): boolean => announced.has(messageId);

/** Returns false for a repeated event. The service may repeat events, but each message must count only once. */
function noteMessage(messageId: string): boolean {
  if (announced.has(messageId)) return false;
  announced.add(messageId);
  for (const oldest of announced) {
    if (announced.size <= REMEMBERED_MESSAGES) break;
    announced.delete(oldest);
  }
  return true;
}
