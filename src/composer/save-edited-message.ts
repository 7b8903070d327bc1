/** Saves edited messages. An edit leaves the composer at once, as a new message does. */

import { toastRefusal } from '../ui/layers/refusals';
import { errorStatus, isRefused } from '../core/api/api-errors';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import { editMessage } from '../core/api/message-actions-api';
import { moment } from '../core/moment';
import type { Attachment, Message } from '../core/records/message';
import { prepareMessages } from '../core/secret/prepare-messages';
import { findChat, messageChanges, useChatStore, withChangesSince } from '../core/stores/chat-store';
import { patched } from '../core/stores/record-changes';
import { isRemovedHere } from '../core/stores/remove-while';
import {
  findKeptEdit,
  forgetEdit,
  keepEdit,
  type SentEdit,
  useUnsavedEdits,
  whileListed,
} from '../message/unsaved-edits';
import { withdrawInAppToast } from '../ui/layers/in-app-toast';
import {
  dropPendingAttachments,
  giveBackAttachments,
  type PendingAttachment,
  takePendingAttachments,
  trayIdOf,
} from './attaching/trays';
import { prepareMessageBody } from './sending/message-body';
import { isBrowserOffline } from './sending/send-retry';
import { tryInTurn } from './sending/waiting-line';
import { uploadAdditions } from './upload-additions';

type Files = readonly PendingAttachment[];

/**
 * Saves the new text of a message and the files from its tray. The chat shows the text at once. If the service refuses it,
 * the user is told, and it returns when the message is edited again. Never fails.
 */
export function saveEditedMessage(chatId: string, message: Message, text: string): Promise<void> {
  const edit = { chatId, message, text, run: new AbortController() };
  const files = takePendingAttachments(trayIdOf(chatId, message));
  forgetEdit(message.id);
  return whileListed('sent', edit, () => save(edit, files).catch((error: Error) => keepUnsaved(edit, files, error)));
}

async function save(edit: SentEdit, files: Files): Promise<void> {
  const { chatId, message, run } = edit;
  const text = edit.text.trim();
  const change = patched(({ attachments }: Message) => ({
    text,
    caption: (attachments?.length && text) || undefined,
  }));
  const request = () => Promise.race([send(edit, files), failAtEnd(run.signal)]);
  const [saved] = await messageChanges.make([message.id], change, request);
  if (saved) useChatStore.getState().replaceMessage(chatId, message.id, saved);
  dropPendingAttachments(trayIdOf(chatId, message), files);
  withdrawInAppToast(toastIdOf(message));
}

/** The service may be slow, and the next request about the message waits. */
const failAtEnd = (signal: AbortSignal): Promise<never> =>
  new Promise((_resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
  });

/** Resolves with the message as it stands now, or with nothing if it was deleted since. */
async function send(edit: SentEdit, files: Files): Promise<Message[]> {
  const { signal } = edit.run;
  signal.throwIfAborted();
  if (files.length > 0) {
    // A second attempt could add the files once more.
    const additions = await whileListed('uploads', edit, () => uploadAdditions(files, signal));
    return requestEdit(edit, additions);
  }
  const attempt = (letOthersPass: () => void) => {
    if (isBrowserOffline()) throw new Error('offline');
    letOthersPass();
    return requestEdit(edit);
  };
  return (await tryInTurn(edit.chatId, { attempt, isWanted: () => !signal.aborted })) ?? [];
}

async function requestEdit({ chatId, message, text }: SentEdit, additions?: Attachment[]): Promise<Message[]> {
  const body = await prepareMessageBody(chatId, text);
  const askedAt = moment();
  const saved = await editMessage(message.id, body, additions).catch((error: unknown) => {
    // Without an answer, the message may have the files.
    if (additions && isRefused(error)) void cleanupUploadedMedia(additions);
    throw error;
  });
  return withChangesSince(askedAt, await prepareMessages(chatId, [saved]));
}

function keepUnsaved(edit: SentEdit, files: Files, error: Error): void {
  const { chatId, message, run } = edit;
  const trayId = trayIdOf(chatId, message);
  // The user has deleted the message, or left its chat.
  if (isRemovedHere(message.id) || !findChat(chatId)) return dropPendingAttachments(trayId, files);

  const isLast = useUnsavedEdits.getState().sent.findLast((one) => one.message.id === message.id) === edit;
  // What was written since counts.
  if (!isLast && files.length === 0) return;
  if (isLast && !findKeptEdit(message.id)) keepEdit(edit);
  giveBackAttachments(trayId, files);
  if (!run.signal.aborted) toastRefusal('Не удалось сохранить сообщение', error, toastIdOf(message));
  // Somebody else has deleted the message.
  if (errorStatus(error) === 404) useChatStore.getState().removeMessage(chatId, message.id);
}

const toastIdOf = ({ id }: Message): string => `edit-error-${id}`;
