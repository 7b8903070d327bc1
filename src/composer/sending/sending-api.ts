/** Requests for sending messages. */

import { unwrapMessageReply } from '../../core/api/message-changes';
import { apiFetch } from '../../core/api/api-fetch';
import { chatPath } from '../../core/api/paths';
import { socketApiRequest } from '../../core/api/socket-request';
import type { Attachment } from '../../core/records/message';
import { messagesOf } from '../../core/stores/chat-store';
import { asRecord } from '../../core/text/values';
import { withRefreshToken } from '../../location/stored-shares';
import { prepareMessageBody } from './message-body';
import { mediaGroupIdOf, messageKindForAttachment } from './optimistic-message';
import { isOutboxDiscarded, type OutboxEntry } from './outbox';
import { isBrowserOffline } from './send-retry';

const SOCKET_LIMIT_MS = 2500;

export interface SentMessage {
  /** The message as the service has stored it. */
  message: Record<string, unknown>;
  /** The message's chat, if the service has sent it too. */
  chat: unknown;
  /** Whether the service will publish the message later. */
  isScheduled: boolean;
}

/**
 * Makes one try to post a message. Fails when the service does not confirm it. The other people in the chat get an event,
 * which `handleMessageNew` handles on their side.
 */
export async function postMessage(entry: OutboxEntry): Promise<SentMessage> {
  if (isBrowserOffline()) throw new Error('offline');
  const body = await buildRequest(entry);
  const reply = await socketApiRequest({
    method: 'POST',
    path: chatPath(entry.chatId, 'messages'),
    body,
    timeoutMs: SOCKET_LIMIT_MS,
    connectionWaitMs: 0,
    // The service stores each client id only once, so repeated requests are harmless.
    fallbackOnSocketFailure: true,
    canSend: () => !isOutboxDiscarded(entry.clientId),
  });
  const message = unwrapMessageReply(reply);
  if (!message?.id) throw new Error('Сервер не подтвердил сохранение сообщения');
  const { chat, data } = asRecord(reply);
  return { message, chat: chat ?? asRecord(data).chat, isScheduled: body.scheduledAt !== undefined };
}

/** Deletes a message that has arrived after the user cancelled it. */
export async function withdrawSentMessage(chatId: string, messageId: string): Promise<void> {
  const body = { scope: 'all', chatId, cleanupMedia: true };
  const path = `/messages/${messageId}?scope=all`;
  await socketApiRequest({ method: 'DELETE', path, body, fallbackOnSocketFailure: true });
}

/** Resolves with true when the service has logged the report. */
export async function logSendFailure(report: object): Promise<boolean> {
  const reply = await apiFetch('/client/send-failure', { method: 'POST', body: JSON.stringify(report) });
  return asRecord(reply).logged === true;
}

async function buildRequest(entry: OutboxEntry): Promise<Record<string, unknown>> {
  const { chatId, text, attachments, clientId, replyToId, opts = {} } = entry;
  const [file, second] = attachments;
  const { replyQuote, silent, scheduledAt, topicId, parentMessageId, linkPreviewDisabled } = opts;
  return withoutGaps({
    body: await prepareMessageBody(chatId, text),
    attachments: attachments.map(withRefreshToken),
    clientId,
    mediaGroupId: mediaGroupIdOf(entry),
    ...(file && !second && describeSingleFile(file)),
    replyToId: findServerId(chatId, replyToId),
    replyQuote: replyQuote ? await prepareMessageBody(chatId, replyQuote) : undefined,
    silent,
    // If the time has passed meanwhile, the message is sent now.
    scheduledAt: scheduledAt && Date.parse(scheduledAt) > Date.now() ? scheduledAt : undefined,
    topicId,
    parentMessageId,
    linkPreviewDisabled,
  });
}

/** The answered message may have been unsent itself. By now the service has given it an id. */
function findServerId(chatId: string, messageId: string | undefined): number | undefined {
  const answered = messagesOf(chatId).find(({ clientId }) => clientId && clientId === messageId);
  return Number(answered?.id ?? messageId) || undefined;
}

function describeSingleFile(file: Attachment) {
  const kind = messageKindForAttachment(file);
  const { url, mime, name, size, sizeBytes, meta } = file;
  return {
    kind,
    mediaKind: kind,
    mediaUrl: url,
    mime,
    name,
    size: size ?? sizeBytes,
    duration: meta?.duration,
    durationSec: meta?.duration,
    transcription: meta?.transcription,
  };
}

const withoutGaps = (fields: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== null));
