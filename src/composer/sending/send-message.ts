/** The one road of a written message to the service: shown at once, stored on the device, then sent. */

import type { Attachment } from '../../core/records/message';
import { getSignedInUserId } from '../../core/signed-in-user';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { showInAppToast } from '../../ui/in-app-toast';
import { buildOptimisticMessage } from './optimistic-message';
import {
  forgetDiscard,
  hasContent,
  isCurrentUserRecord,
  isOutboxDiscarded,
  type OutboxEntry,
  persistOutboxRecord,
  type SendOptions,
  sendsInFlight,
} from './outbox';
import { isPlaceholderChat, resolveRealChatId } from './real-chat';
import { reportSendFailure } from './send-failures';
import { sendInOrder } from './send-order';
import { postMessage } from './send-request';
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
  if (isPlaceholderChat(chatId)) return sendToNewChat(chatId, message, onQueued);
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
  if (hasContent(entry) && (await persistOutboxRecord(entry))) onQueued?.();
  return sendOutboxMessageOnce(entry, { toastOnError: true });
}

/** Sends an entry, or joins the send of it that is running. */
export function sendOutboxMessageOnce(entry: OutboxEntry, options: { toastOnError: boolean }): Promise<boolean> {
  const { clientId } = entry;
  const running = sendsInFlight.get(clientId);
  if (running) return running;
  const send = sendOutboxMessage(entry, options).finally(() => {
    sendsInFlight.delete(clientId);
    forgetDiscard(clientId);
  });
  sendsInFlight.set(clientId, send);
  return send;
}

/** True once the service has the message, or when there was nothing to send. Never fails. */
export async function sendOutboxMessage(
  entry: OutboxEntry,
  { toastOnError }: { toastOnError: boolean },
): Promise<boolean> {
  const isDiscarded = () => isOutboxDiscarded(entry.clientId);
  if (!isCurrentUserRecord(entry)) return false;
  if (isDiscarded() || !hasContent(entry)) {
    forgetMessage(entry);
    return !isDiscarded();
  }
  try {
    const sent = await sendInOrder(entry.chatId, {
      attempt: () => postMessage(entry),
      isWanted: () => isCurrentUserRecord(entry) && !isDiscarded(),
    });
    if (sent && !isDiscarded()) {
      await confirmMessage(entry, sent);
      return true;
    }
    if (sent) withdrawMessage(entry, sent);
  } catch (error) {
    if (isCurrentUserRecord(entry) && !isDiscarded()) await keepUnsentMessage(entry, error as Error, toastOnError);
  }
  if (isDiscarded()) forgetMessage(entry);
  return false;
}

/** Creates the chat first. Until then the message stands in its placeholder, where the user can take it back. */
async function sendToNewChat(placeholderId: string, message: OutgoingMessage, onQueued?: () => void): Promise<boolean> {
  const { addMessage, removeMessage } = useChatStore.getState();
  const shown = buildOptimisticMessage(createEntry(placeholderId, message));
  addMessage(placeholderId, shown);
  const isWanted = () => findChat(placeholderId)?.messages?.some(({ id }) => id === shown.id) ?? true;
  try {
    const chatId = await resolveRealChatId(placeholderId, { isWanted });
    if (chatId) return await sendConversationMessage(chatId, message, onQueued);
  } catch (error) {
    if (isWanted()) reportMissingChat(placeholderId, message, error);
  }
  const isTakenBack = !isWanted();
  removeMessage(placeholderId, shown.id);
  return isTakenBack;
}

function reportMissingChat(chatId: string, { attachments = [] }: OutgoingMessage, error: unknown): void {
  const attempts = Number((error as { attempts?: number }).attempts ?? 1);
  const kind = attachments.length > 0 ? 'media' : 'text';
  reportSendFailure({ clientId: `resolve-${Date.now()}`, chatId, kind, status: 0, attempts });
  showInAppToast({
    id: `send-resolve-${chatId}`,
    chatId,
    chatName: 'Ошибка отправки',
    body: 'Не удалось отправить сообщение. Повторите попытку.',
  });
}

function createEntry(chatId: string, message: OutgoingMessage, index?: number): OutboxEntry {
  const { text, attachments = [], replyToId, options } = message;
  return {
    clientId: makeClientId(index),
    chatId,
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
