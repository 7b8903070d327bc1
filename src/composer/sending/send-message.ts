/** The one road of a written message to the service: shown at once, stored on the device, then sent. */

import type { Attachment } from '../../core/records/message';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { useChatStore } from '../../core/stores/chat-store';
import { holdAlone } from '../../platform/page-locks';
import { buildOptimisticMessage, newestIdIn } from './optimistic-message';
import {
  forgetDiscard,
  hasContent,
  isCurrentUserRecord,
  isGoneElsewhere,
  isOutboxDiscarded,
  type OutboxEntry,
  persistOutboxRecord,
  type SendOptions,
  sendsInFlight,
  wantsAutoRetry,
} from './outbox';
import { resolveRealChatId } from './real-chat';
import { sendInOrder } from './send-order';
import { postMessage } from './sending-api';
import { confirmMessage, forgetMessage, keepUnsentMessage, withdrawMessage } from './settle-send';

export interface OutgoingMessage {
  text: string;
  attachments?: Attachment[];
  replyToId?: string;
  options?: SendOptions;
}

/**
 * Sends what was written in a chat; false when that failed. The message is on screen before this returns. `onQueued` is
 * told as soon as it would survive a crash.
 */
export async function sendConversationMessage(
  chatId: string,
  message: OutgoingMessage,
  onQueued?: () => void,
): Promise<boolean> {
  const { text, attachments = [], options } = message;
  if (!chatId || !hasContent({ text, attachments })) return false;
  if (options?.sendMode !== 'individual' || attachments.length < 2) {
    return showAndSend(createEntry(chatId, message), onQueued);
  }
  for (const [index, attachment] of attachments.entries()) {
    // The text and the answer belong to the first file alone.
    const part = { text: '', options, ...(index === 0 && message), attachments: [attachment] };
    if (!(await showAndSend({ ...createEntry(chatId, part, index), useGroup: false }))) return false;
  }
  onQueued?.();
  return true;
}

/** Stores an entry, tells `onQueued`, and sends it. */
export async function persistAndSendMessage(entry: OutboxEntry, onQueued?: () => void): Promise<boolean> {
  if (hasContent(entry) && (await persistOutboxRecord({ ...entry, autoRetry: wantsAutoRetry() }))) onQueued?.();
  return sendOutboxMessageOnce(entry, { toastOnError: true });
}

/** Sends an entry, or joins the send of it that is running. */
export function sendOutboxMessageOnce(entry: OutboxEntry, options: { toastOnError: boolean }): Promise<boolean> {
  const { clientId } = entry;
  const running = sendsInFlight.get(clientId);
  if (running) return running;
  const send = sendAlone(entry, options).finally(() => {
    sendsInFlight.delete(clientId);
    forgetDiscard(clientId);
  });
  sendsInFlight.set(clientId, send);
  return send;
}

/** The name under which one page sends a message, while the others wait for what comes of it. */
export const sendingLock = (clientId: string): string => `chat-outbox:${clientId}`;

async function sendAlone(entry: OutboxEntry, options: { toastOnError: boolean }): Promise<boolean> {
  const release = await holdAlone(sendingLock(entry.clientId));
  if (!release) return false;
  try {
    if (!isGoneElsewhere(entry.clientId)) return await sendOutboxMessage(entry, options);
    forgetMessage(entry);
    return false;
  } finally {
    release();
  }
}

/** True once the service has the message, or when there was nothing to send. Never fails. */
async function sendOutboxMessage(entry: OutboxEntry, { toastOnError }: { toastOnError: boolean }): Promise<boolean> {
  const isDiscarded = () => isOutboxDiscarded(entry.clientId);
  const isWanted = () => isCurrentUserRecord(entry) && !isDiscarded();
  if (!isCurrentUserRecord(entry)) return false;
  if (isDiscarded() || !hasContent(entry)) {
    forgetMessage(entry);
    return !isDiscarded();
  }
  let placed = entry;
  try {
    // The first message to somebody creates the chat.
    const chatId = await resolveRealChatId(entry.chatId, { isWanted });
    if (chatId) placed = { ...entry, chatId };
    const sent = chatId && (await sendInOrder(chatId, { attempt: () => postMessage(placed), isWanted }));
    if (sent && !isDiscarded()) {
      await confirmMessage(placed, sent);
      return true;
    }
    if (sent) withdrawMessage(placed, sent);
  } catch (error) {
    if (isWanted()) await keepUnsentMessage(placed, error as Error, toastOnError);
  }
  if (isDiscarded()) forgetMessage(placed);
  return false;
}

function createEntry(chatId: string, message: OutgoingMessage, index?: number): OutboxEntry {
  const { text, attachments = [], replyToId, options } = message;
  return {
    clientId: makeClientId(index),
    chatId,
    writtenAt: new Date().toISOString(),
    writtenAfterId: newestIdIn(chatId),
    text,
    attachments,
    replyToId,
    opts: options,
    useGroup: true,
    myId: getSignedInUserId(),
  };
}

/** The index tells apart several messages made from one send. */
export function makeClientId(index?: number): string {
  const random = Math.random().toString(36).slice(2);
  return ['pending', Date.now(), index, random].filter((part) => part !== undefined).join('-');
}

function showAndSend(entry: OutboxEntry, onQueued?: () => void): Promise<boolean> {
  useChatStore.getState().addMessage(entry.chatId, buildOptimisticMessage(entry));
  return persistAndSendMessage(entry, onQueued);
}
