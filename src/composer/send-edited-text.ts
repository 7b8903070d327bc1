/** Sends the new text of a message, again and again if need be, until the service accepts or refuses it. */

import { ApiError, errorStatus, isRefused } from '../core/api/api-errors';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import { editMessage } from '../core/api/message-actions-api';
import {
  fetchMessagesPage,
  getMessageContext,
  invalidateMessagesCache,
  type MessagesPage,
} from '../core/api/message-pages';
import { isBrowserOnline } from '../core/api/online';
import { moment } from '../core/moment';
import type { Attachment, Message } from '../core/records/message';
import { prepareMessages } from '../core/secret/prepare-messages';
import { messageChanges, useChatStore, withChangesSince } from '../core/stores/chat-store';
import { compareMessageIds } from '../core/text/ids';
import { findEdit, type SentText, type UnsavedEdit, updateEdit, useUnsavedEdits } from '../message/unsaved-edits';
import type { PendingAttachment } from './attaching/trays';
import { prepareMessageBody } from './sending/message-body';
import { isRetryableSendError } from './sending/send-retry';
import { pauseUntilConnected } from './sending/waiting-line';
import { uploadAdditions } from './upload-additions';

export interface SentEdit extends UnsavedEdit {
  sent: SentText;
}

/** A service that was in trouble gives no sign when it is back. */
const RETRY_MS = 10_000;

/** Nobody waits for the text any more: the user has written another one, deleted the message or cancelled the upload. */
export class UnwantedEdit extends Error {}

export const isLatest = ({ message, sent }: SentEdit): boolean => findEdit(message.id)?.sent === sent;

/**
 * Resolves with the message as it stands now, or with nothing if it was deleted since. `isLate` says that another device may
 * have changed the message since the user has written.
 */
export async function sendEditedText(edit: SentEdit, isLate: boolean): Promise<Message[]> {
  for (let mayBeOutdated = isLate; ; mayBeOutdated = true) {
    try {
      return await takeTurn(edit, () => attempt(edit, mayBeOutdated));
    } catch (error) {
      if (!isRetryableSendError(error)) throw error;
    }
    // Other requests about the message need not wait for this.
    await whileWanted(
      () => isLatest(edit),
      () => pauseUntilConnected(RETRY_MS),
    );
  }
}

/** The same with new files. It is tried only once, because a second attempt could add them twice. */
export function sendWithFiles(edit: SentEdit, files: readonly PendingAttachment[]): Promise<Message[]> {
  const { chatId, message } = edit;
  const upload = async () => {
    updateEdit(chatId, message, { isUploading: true });
    const isWanted = () => findEdit(message.id)?.isUploading === true;
    try {
      return await whileWanted(isWanted, (signal) => uploadAdditions(files, signal));
    } finally {
      updateEdit(chatId, message, { isUploading: false });
    }
  };
  return takeTurn(edit, async () => requestEdit(edit, await upload()));
}

/** The deletion of a message must not wait for its new text. */
const takeTurn = ({ message: { id } }: SentEdit, send: () => Promise<Message[]>): Promise<Message[]> =>
  messageChanges.takeTurn([id], () => whileWanted(() => findEdit(id)?.sent !== undefined, send));

async function attempt(edit: SentEdit, mayBeOutdated: boolean): Promise<Message[]> {
  if (!isLatest(edit)) throw new UnwantedEdit();
  // The request would wait for the network, and then replace what another device has written meanwhile.
  if (!isBrowserOnline()) throw new Error('offline');
  const { chatId, message, sent } = edit;
  if (!mayBeOutdated) return requestEdit(edit);
  const { stored } = await readStored(edit);
  // Whether the message is gone or only not shown, the answer to its new text tells.
  if (!stored) return requestEdit(edit);
  const isStored = (text: string) => text.trim() === stored.text.trim();
  if (isStored(sent.text)) return [stored];
  if (sent.former.some(isStored)) return requestEdit(edit);
  useChatStore.getState().replaceMessage(chatId, message.id, stored);
  throw new ApiError('Его уже изменили на другом устройстве', 409);
}

interface StoredMessage {
  /** Missing if the service has or shows it no more. */
  stored?: Message;
  /** What was deleted: the message, or the post with its comments. */
  deletedId?: string;
}

/** Reads the message as the service has it now. */
export async function readStored({ chatId, message }: UnsavedEdit): Promise<StoredMessage> {
  const { id, parentMessageId } = message;
  invalidateMessagesCache(chatId);
  try {
    const page = await (parentMessageId ? readComments(chatId, parentMessageId, id) : getMessageContext(chatId, id));
    const [stored] = await prepareMessages(
      chatId,
      page.messages.filter((one) => one.id === id),
    );
    return stored ? { stored } : { deletedId: id };
  } catch (error) {
    if (!isRefused(error)) throw error;
    return errorStatus(error) === 404 ? { deletedId: parentMessageId ?? id } : {};
  }
}

/** The page that has the comment, if it still exists. Visitors of a channel get comments only with their post. */
async function readComments(chatId: string, postId: string, commentId: string): Promise<MessagesPage> {
  let before: string | null = null;
  for (;;) {
    const page: MessagesPage = await fetchMessagesPage(chatId, { parentMessageId: postId, before });
    const [oldest] = page.messages;
    if (!page.prevCursor || !oldest || compareMessageIds(oldest.id, commentId) <= 0) return page;
    before = page.prevCursor;
  }
}

async function requestEdit({ chatId, message, sent }: SentEdit, additions?: Attachment[]): Promise<Message[]> {
  const body = await prepareMessageBody(chatId, sent.text);
  const askedAt = moment();
  const saved = await editMessage(message.id, body, additions).catch((error: unknown) => {
    // Without an answer, the message may have the files.
    if (additions && isRefused(error)) void cleanupUploadedMedia(additions);
    throw error;
  });
  return withChangesSince(askedAt, await prepareMessages(chatId, [saved]));
}

/** Fails as soon as the work is in vain. */
async function whileWanted<T>(isWanted: () => boolean, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  if (!isWanted()) throw new UnwantedEdit();
  const end = new AbortController();
  const whenUnwanted = new Promise<never>((_resolve, reject) => {
    end.signal.addEventListener('abort', () => reject(new UnwantedEdit()));
  });
  const stop = useUnsavedEdits.subscribe(() => isWanted() || end.abort());
  try {
    return await Promise.race([whenUnwanted, work(end.signal)]);
  } finally {
    stop();
  }
}
