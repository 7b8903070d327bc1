/** Updates the chat and the outbox after a message was sent or has failed. */

import { errorStatus, messageOf } from '../../core/api/api-errors';
import { invalidateMessagesCache } from '../../core/api/message-pages';
import { isAppOnline } from '../../core/api/online';
import { emitAppEvent } from '../../core/events';
import { isSocketConnected } from '../../core/connection/socket';
import type { Message } from '../../core/records/message';
import { transformMessage } from '../../core/records/transform-message';
import { prepareMessages } from '../../core/secret/prepare-messages';
import { findChat, useChatStore, withChangesSince } from '../../core/stores/chat-store';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { isOutboxDiscarded } from './cancelled-messages';
import { SecretTextError } from './message-body';
import { buildOptimisticMessage } from './optimistic-message';
import { dropOutboxRecord, type OutboxEntry, persistOutboxRecord, wantsAutoRetry } from './outbox';
import { reportSendFailure } from './send-failures';
import { announceSent } from './sent-messages';
import type { SentMessage } from './sending-api';

/** Replaces the message on screen by the service's copy. */
export async function confirmMessage(entry: OutboxEntry, sent: SentMessage): Promise<void> {
  const chatId = String(sent.message.chatId ?? sent.message.chat_id ?? entry.chatId);
  if (sent.isScheduled) {
    invalidateMessagesCache(entry.chatId);
    forgetMessage(entry);
    return;
  }
  const completed = await completeMessage(entry, chatId, sent.message);
  // Another device may have deleted the message before the answer came.
  const [message] = withChangesSince(sent.askedAt, [completed]);
  if (!message) {
    forgetMessage(entry);
    return;
  }

  invalidateMessagesCache(chatId);
  const { activeChatId, addMessage, removeMessage, replaceMessage, upsertChat } = useChatStore.getState();
  if (sent.chat) upsertChat(sent.chat);
  if (chatId === entry.chatId) {
    replaceMessage(chatId, entry.clientId, message);
  } else {
    invalidateMessagesCache(entry.chatId);
    removeMessage(entry.chatId, entry.clientId);
    addMessage(chatId, message);
    if (activeChatId === entry.chatId) emitAppEvent('chat-open-id', { chatId });
  }
  dropOutboxRecord(entry.clientId);
  announceSent(entry, chatId);
}

/**
 * Builds the final message from the service's record. The text comes from the entry, so it needs no decryption, unless
 * another device has edited it since. Files keep the data that only this device has.
 */
async function completeMessage(entry: OutboxEntry, chatId: string, record: object): Promise<Message> {
  const received = transformMessage(record, entry.myId);
  // If the keys are not available, the quoted message stays encrypted. The user's own text is readable anyway.
  const [message = received] = await prepareMessages(chatId, [received]).catch(() => []);
  const written = buildOptimisticMessage(entry);
  const text = (!message.editedAt && entry.text.trim()) || message.text;
  const hasFiles = Boolean(message.attachments?.length);
  const { attachments, kind, mediaUrl, count } = hasFiles ? message : written;
  return {
    ...message,
    clientId: entry.clientId,
    text,
    caption: hasFiles ? text || undefined : message.caption,
    attachments,
    kind,
    mediaUrl,
    count,
    file: message.file ?? written.file,
    mediaGroupId: written.mediaGroupId ?? message.mediaGroupId ?? null,
    pending: false,
    failed: false,
    localOnly: false,
    uploadStatus: 'sent',
  };
}

/** Removes a message from its chat and from the outbox. */
export function forgetMessage({ chatId, clientId }: OutboxEntry): void {
  dropOutboxRecord(clientId);
  useChatStore.getState().removeMessage(chatId, clientId);
}

/** Marks a message as failed, keeps it for another attempt, and tells the user why. */
export async function keepUnsentMessage(
  entry: OutboxEntry,
  error: Error & { attempts?: number },
  toastOnError: boolean,
): Promise<void> {
  reportSendFailure(describeFailure(entry, error));
  const isOffline = isConnectionFailure(error);
  const autoRetry = isOffline && wantsAutoRetry();
  const isStored = persistOutboxRecord({ ...entry, autoRetry });
  if (isOffline) await isStored;
  if (isOutboxDiscarded(entry.clientId)) return;
  useChatStore.getState().patchMessage(entry.chatId, entry.clientId, FAILED_MARKS);
  if (!toastOnError) return;
  showInAppToast({
    id: `send-error-${entry.clientId}`,
    title: findChat(entry.chatId)?.name || 'Ошибка отправки',
    body: isOffline ? describeOffline(autoRetry) : describeRefusal(error),
    tone: 'error',
    chatId: entry.chatId,
  });
}

/** The state of a message that the user can send again. */
export const FAILED_MARKS: Partial<Message> = { pending: false, failed: true, status: 'failed', localOnly: false };

const CONNECTION_WORDS = /network|offline|timeout|failed to fetch|socket|econn|enotfound/i;

function isConnectionFailure(error: Error): boolean {
  if (error instanceof SecretTextError) return false;
  return errorStatus(error) === undefined || CONNECTION_WORDS.test(error.message);
}

const describeOffline = (autoRetry: boolean): string =>
  autoRetry
    ? 'Нет связи с сервером. Сообщение сохранено и будет повторно отправлено после восстановления сети.'
    : 'Нет связи с сервером. Сообщение сохранено; нажмите на красный статус для ручного повтора.';

const describeRefusal = (error: Error): string =>
  error instanceof SecretTextError ? error.message : `Не отправлено: ${messageOf(error, 'Повторите попытку')}`;

function describeFailure({ clientId, chatId, attachments }: OutboxEntry, error: Error & { attempts?: number }) {
  return {
    clientId,
    chatId,
    status: errorStatus(error) ?? 0,
    kind: attachments.length > 0 ? ('media' as const) : ('text' as const),
    attempts: Math.max(1, error.attempts ?? 1),
    error: error.message || 'unknown',
    online: isAppOnline(),
    attachmentCount: attachments.length,
    attachmentTypes: attachments.slice(0, 10).map(({ kind }) => kind || 'file'),
    userAgent: navigator.userAgent,
    socketConnected: isSocketConnected(),
    occurredAt: new Date().toISOString(),
  };
}
