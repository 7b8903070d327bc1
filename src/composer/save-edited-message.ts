/** Saves edited messages. An edit leaves the composer at once, as a new message does. */

import { errorStatus } from '../core/api/api-errors';
import { isAppOnline } from '../core/api/online';
import type { Message } from '../core/records/message';
import { findChat, findMessage, messageChanges, useChatStore } from '../core/stores/chat-store';
import { patched } from '../core/stores/record-changes';
import { findEdit, forgetEdit, type UnsavedEdit, updateEdit } from '../message/unsaved-edits';
import { withdrawInAppToast } from '../ui/layers/in-app-toast';
import { toastRefusal } from '../ui/layers/refusals';
import {
  dropPendingAttachments,
  giveBackAttachments,
  type PendingAttachment,
  pendingAttachments,
  takePendingAttachments,
  trayIdOf,
} from './attaching/trays';
import { isLatest, sendEditedText, type SentEdit, sendWithFiles, UnwantedEdit } from './send-edited-text';

/**
 * Saves the new text of a message and the files from its tray. The chat shows the text at once. If the service refuses it,
 * the user is told, and it returns when the message is edited again. Never fails.
 */
export function saveEditedMessage(chatId: string, message: Message, text: string): Promise<void> {
  const files = takePendingAttachments(trayIdOf(chatId, message));
  const earlier = findEdit(message.id)?.sent;
  const replaced = findMessage(chatId, message.id) ?? message;
  const former = earlier ? [...earlier.former, earlier.text] : [replaced.text];
  const sent = { text, former, hasFiles: files.length > 0 };
  updateEdit(chatId, message, { begun: undefined, sent });
  // Without an answer, nobody knows what another device has written meanwhile.
  const isLate = earlier !== undefined || !isAppOnline();
  return save({ chatId, message, sent }, files, isLate);
}

/** Goes on with an edit of an earlier page, or of a message that the user could not delete. */
export function resumeEdit({ chatId, message, begun, sent }: UnsavedEdit): void {
  // Its new files are gone, so the user has to look at it again.
  if (!sent || sent.hasFiles) return updateEdit(chatId, message, { begun: begun ?? sent?.text });
  updateEdit(chatId, message, { begun, sent });
  void save({ chatId, message, sent }, [], true);
}

async function save(edit: SentEdit, files: readonly PendingAttachment[], isLate: boolean): Promise<void> {
  const { chatId, message, sent } = edit;
  const trayId = trayIdOf(chatId, message);
  const text = sent.text.trim();
  const change = patched(({ attachments }: Message) => ({
    text,
    caption: (attachments?.length && text) || undefined,
  }));
  const send = () => (files.length > 0 ? sendWithFiles(edit, files) : sendEditedText(edit, isLate));
  try {
    const [saved] = await messageChanges.showWhile(message.id, change, send);
    if (saved) useChatStore.getState().replaceMessage(chatId, message.id, saved);
    dropPendingAttachments(trayId, files);
    if (isLatest(edit)) updateEdit(chatId, message, { sent: undefined });
    // Those of an earlier edit may have failed. Then they still wait for the user.
    if (pendingAttachments(trayId).length === 0) withdrawInAppToast(toastIdOf(edit));
  } catch (error) {
    returnToUser(edit, files, error);
  }
}

/** Keeps what the service does not take until the message is edited again. */
function returnToUser(edit: SentEdit, files: readonly PendingAttachment[], error: unknown): void {
  const { chatId, message } = edit;
  const trayId = trayIdOf(chatId, message);
  const known = findEdit(message.id);
  // The user has deleted the message, or left its chat.
  if (!known || !findChat(chatId)) {
    if (known) forgetEdit(known);
    return dropPendingAttachments(trayId, files);
  }
  // What was written since counts. But files that have failed still wait for the user.
  const isOvertaken = !isLatest(edit);
  if (isOvertaken && files.length === 0) return;
  const begun = known.begun ?? known.sent?.text;
  updateEdit(chatId, message, { begun, sent: isOvertaken ? known.sent : undefined });
  giveBackAttachments(trayId, files);
  if (!(error instanceof UnwantedEdit)) toastRefusal('Не удалось сохранить сообщение', error, toastIdOf(edit));
  // Somebody else has deleted the message.
  if (errorStatus(error) === 404) useChatStore.getState().removeMessage(chatId, message.id);
}

const toastIdOf = ({ message }: UnsavedEdit): string => `edit-error-${message.id}`;
