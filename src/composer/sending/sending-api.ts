/** Requests for sending messages. */

import { findTopicFor } from '../../chats/topics-api';
import { errorStatus } from '../../core/api/api-errors';
import { readChat, upToDate } from '../../core/api/chats-api';
import { unwrapMessageReply } from '../../core/api/message-actions-api';
import { apiFetch } from '../../core/api/api-fetch';
import type { DeleteScope } from '../../core/api/message-deletion';
import { fetchMessagesPage } from '../../core/api/message-pages';
import { isBrowserOnline } from '../../core/api/online';
import { chatPath } from '../../core/api/paths';
import { socketApiRequest } from '../../core/api/socket-request';
import { emitAppEvent } from '../../core/events';
import { type Moment, moment } from '../../core/moment';
import type { Chat } from '../../core/records/chat';
import type { Attachment } from '../../core/records/message';
import { decryptSecretPreview } from '../../core/secret/prepare-messages';
import { findAgain } from '../../core/stores/chat-store';
import { compareMessageIds } from '../../core/text/ids';
import { asRecord, listIn, recordsOf, toText } from '../../core/text/values';
import { withRefreshToken } from '../../location/stored-shares';
import { type CancelledMessage, isOutboxDiscarded } from './cancelled-messages';
import { prepareMessageBody } from './message-body';
import { mediaGroupIdOf, wireKindOf } from './optimistic-message';
import type { OutboxEntry } from './outbox';

const SOCKET_LIMIT_MS = 2500;

export interface SentMessage {
  /** The message as the service has stored it. */
  message: Record<string, unknown>;
  /** The message's chat, if the service has sent it too. */
  chat: Chat | null;
  /** Whether the service will publish the message later. */
  isScheduled: boolean;
  askedAt: Moment;
}

/**
 * Makes one try to post a message. Fails when the service does not confirm it. The other people in the chat get an event,
 * which `handleMessageNew` handles on their side. "deleted" means that an earlier try had stored the message, and that
 * another device has deleted it since.
 */
export async function postMessage(entry: OutboxEntry): Promise<SentMessage | 'deleted'> {
  if (!isBrowserOnline()) throw new Error('offline');
  const body = await buildRequest(entry);
  const askedAt = moment();
  const answer = socketApiRequest({
    method: 'POST',
    path: chatPath(entry.chatId, 'messages'),
    body,
    timeoutMs: SOCKET_LIMIT_MS,
    connectionWaitMs: 0,
    // The service stores each client id only once, so repeated requests are harmless.
    fallbackOnSocketFailure: true,
    isWanted: () => !isOutboxDiscarded(entry.clientId),
  }).catch((error: unknown) => {
    if (errorStatus(error) === 410) return 'deleted' as const;
    throw error;
  });
  emitAppEvent('chat-message-leaving', { chatId: entry.chatId });
  // Without a readable chat, the message is sent anyway. The next chat list updates the chat.
  const chat = upToDate(answer.then(readAnsweredChat)).catch(() => null);
  const reply = await answer;
  if (reply === 'deleted') return reply;
  const message = unwrapMessageReply(reply);
  if (!message?.id) throw new Error('Сервер не подтвердил сохранение сообщения');
  return { message, chat: await chat, isScheduled: body.scheduledAt !== undefined, askedAt };
}

async function readAnsweredChat(reply: unknown): Promise<Chat | null> {
  const { chat, data } = asRecord(reply);
  const answered = readChat(chat ?? asRecord(data).chat);
  return answered && decryptSecretPreview(answered);
}

/** Says where a message can be found on the service. */
type Sought = Omit<CancelledMessage, 'myId' | 'cancelledAt' | 'scope'>;

/** The id under which the service has stored a message. Null if it has none. */
export async function findStoredMessage(sought: Sought): Promise<string | null> {
  const { clientId, chatId, parentMessageId, writtenAfterId } = sought;
  const idIn = (messages: readonly { id?: unknown; clientId?: unknown }[]) =>
    toText(messages.find((message) => message.clientId === clientId)?.id) ?? null;
  if (sought.isScheduled) {
    const scheduled = await socketApiRequest({ path: chatPath(chatId, 'scheduled') });
    const id = idIn(recordsOf(listIn(scheduled, 'messages')));
    if (id) return id;
  }
  let before: string | null = null;
  for (;;) {
    const page = await fetchMessagesPage(chatId, { parentMessageId, before, httpOnly: true });
    const id = idIn(page.messages);
    const [oldest] = page.messages;
    // Earlier messages are older than this one.
    const isEnd = !oldest || !writtenAfterId || compareMessageIds(oldest.id, writtenAfterId) <= 0;
    if (id || isEnd || !page.prevCursor) return id;
    before = page.prevCursor;
  }
}

/** Deletes a message that has reached the service although the user had cancelled it. */
export async function withdrawSentMessage(chatId: string, messageId: string, scope: DeleteScope): Promise<void> {
  const body = { scope, chatId, cleanupMedia: scope === 'all' };
  const path = `/messages/${messageId}?scope=${scope}`;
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
  const { replyQuote, silent, scheduledAt, parentMessageId, linkPreviewDisabled } = opts;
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
    topicId: await findTopicFor(chatId, opts),
    parentMessageId,
    linkPreviewDisabled,
  });
}

/** The answered message may have been unsent itself. By now the service has given it an id. */
function findServerId(chatId: string, messageId: string | undefined): number | undefined {
  const answered = messageId ? findAgain(chatId, messageId) : undefined;
  return Number(answered?.id ?? messageId) || undefined;
}

function describeSingleFile(file: Attachment) {
  const kind = wireKindOf(file);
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
