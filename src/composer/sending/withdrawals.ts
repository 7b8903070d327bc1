/**
 * Cancels messages. The service may have a cancelled message all the same: its answer was lost, or the message is still
 * on its way. So the service is asked, and what turns up there is deleted.
 */

import { errorStatus, isRefused } from '../../core/api/api-errors';
import type { DeleteScope } from '../../core/api/message-deletion';
import { isRecent } from '../../core/is-recent';
import { hurryOnClose } from '../../core/page-closing';
import { isPlaceholderId } from '../../core/records/chat-id';
import type { Message } from '../../core/records/message';
import { findChat, messagesOf, useChatStore } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNumericId } from '../../core/text/ids';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import {
  type CancelledMessage,
  forgetCancelled,
  listCancelled,
  noteCancelled,
  type ScheduledMessage,
} from './cancelled-messages';
import { dropOutboxRecord, findOutboxEntry, sendsInFlight } from './outbox';
import { deleteOutboxRecord } from './outbox-db';
import { findStoredMessage, withdrawSentMessage } from './sending-api';
import { pauseUntilConnected } from './waiting-line';

/** A request that was under way when the user cancelled can reach the service this much later. */
const LATEST_ARRIVAL_MS = 60_000;
const ASK_AGAIN_MS = 10_000;

/**
 * Called when the user cancels a message. If it is being sent, the next step notices this. With the scope "me", the
 * others keep a message that has already reached them.
 */
export function discardOutboxMessage(clientId: string, scope: DeleteScope = 'all'): void {
  const entry = findOutboxEntry(clientId);
  if (!entry) return;
  const { chatId, myId, writtenAfterId, opts = {} } = entry;
  const { parentMessageId, scheduledAt } = opts;
  const isScheduled = scheduledAt !== undefined;
  const cancelledAt = Date.now();
  const cancelled = { clientId, chatId, myId, cancelledAt, scope, isScheduled, writtenAfterId, parentMessageId };
  // This makes room for the mark.
  dropOutboxRecord(clientId);
  noteCancelled(cancelled);
  useChatStore.getState().removeMessage(chatId, clientId);
  void withdraw(cancelled);
}

/** Runs the deletion of messages. If the page closes before the service has answered, the next one goes on with it. */
export async function keepDeletion<Reply>(
  chatId: string,
  messages: readonly Message[],
  scope: DeleteScope,
  work: () => Promise<Reply>,
): Promise<Reply> {
  const about = { chatId, scope, myId: getSignedInUserId(), cancelledAt: Date.now(), isScheduled: false };
  const stored = messages.filter(({ id }) => isNumericId(id));
  for (const { id, scheduledAt, clientId, parentMessageId } of stored) {
    const scheduled = scheduledAt ? { id, clientId, parentMessageId } : undefined;
    noteCancelled({ ...about, clientId: id, messageId: id, scheduled });
  }
  return hurryOnClose(async (_closing, leaving) => {
    let isLeaving = false;
    void leaving.then(() => (isLeaving = true));
    try {
      return await work();
    } finally {
      // A page that closes breaks off its requests, and that is no answer.
      if (!isLeaving) for (const { id } of stored) forgetCancelled(id);
    }
  });
}

/** The service sends a scheduled message under a new id. So a missing one was sent, unless another page has deleted it. */
export async function tellIfSent(chatId: string, message: ScheduledMessage): Promise<void> {
  const { id, clientId, parentMessageId } = message;
  if (!clientId) return;
  const place = { chatId, parentMessageId: parentMessageId ?? undefined, writtenAfterId: id };
  if (await findStoredMessage({ ...place, clientId, isScheduled: false })) {
    showInAppToast({ title: 'Запланированные', body: 'Сообщение уже отправлено', chatId });
  }
}

/** Goes on with the messages that were cancelled before the page was closed. */
export function withdrawLeftMessages(): void {
  for (const cancelled of listCancelled(getSignedInUserId())) {
    void (cancelled.messageId ? finishDeletion(cancelled, cancelled.messageId) : withdraw(cancelled));
  }
}

/** The chat shows the message until the service has deleted it. If it refuses, the user has to know. */
async function finishDeletion(cancelled: CancelledMessage, messageId: string): Promise<void> {
  const { clientId, chatId, myId, scope, scheduled } = cancelled;
  try {
    await deleteStored(chatId, messageId, scope);
    if (scheduled) await tellIfSent(chatId, scheduled);
    useChatStore.getState().removeMessage(chatId, messageId);
  } catch (error) {
    if (!isRefused(error)) {
      await pauseUntilConnected(ASK_AGAIN_MS);
      // An earlier page may still be open. By now, it may have told the user that the message stays.
      const isLeft = listCancelled(myId).some((left) => left.clientId === clientId);
      return isLeft ? finishDeletion(cancelled, messageId) : undefined;
    }
    const about = { id: `deletion-refused:${chatId}`, title: findChat(chatId)?.name, chatId };
    showInAppToast({ ...about, body: 'Не удалось удалить сообщение', tone: 'error' });
  }
  forgetCancelled(clientId);
}

/** Resolves when the message can no longer turn up. */
async function withdraw(cancelled: CancelledMessage): Promise<void> {
  const { clientId, chatId, scope } = cancelled;
  const takeBack = async (messageId: string) => {
    useChatStore.getState().removeMessage(chatId, messageId);
    await deleteStored(chatId, messageId, scope);
  };
  const stopWatching = useChatStore.subscribe(() => {
    const arrived = messagesOf(chatId).find((message) => message.clientId === clientId && message.id !== clientId);
    // After a failure, the next question to the service finds the message again.
    if (arrived) takeBack(arrived.id).catch(() => null);
  });
  const isOver = async () => {
    const mayArrive = isRecent(cancelled.cancelledAt, LATEST_ARRIVAL_MS);
    await deleteOutboxRecord(clientId);
    // Without a chat on the service, nothing was sent.
    const messageId = isPlaceholderId(chatId) ? null : await findStoredMessage(cancelled);
    if (messageId) await takeBack(messageId);
    return !messageId && !mayArrive;
  };

  await sendsInFlight.get(clientId);
  // A refusal is final: the user may have left the chat.
  while (!(await isOver().catch(isRefused))) await pauseUntilConnected(ASK_AGAIN_MS);
  stopWatching();
  forgetCancelled(clientId);
}

const deleteStored = (chatId: string, messageId: string, scope: DeleteScope): Promise<void> =>
  withdrawSentMessage(chatId, messageId, scope).catch((error: unknown) => {
    // Another page has deleted it, or the service has just published it under another id.
    if (errorStatus(error) !== 404) throw error;
  });
