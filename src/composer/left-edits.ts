/** What becomes of the new text of a message when the page that has it ends, or when the message is deleted. */

import { findChat, findMessage } from '../core/stores/chat-store';
import { onMessagesRemoved } from '../core/stores/removal-news';
import { afterRemoval, isRemovedHere } from '../core/stores/remove-while';
import { asRecord, entryOf } from '../core/text/values';
import {
  findEdit,
  forgetEdit,
  type UnsavedEdit,
  untilSaved,
  useUnsavedEdits,
  whileNoOtherPageHas,
} from '../message/unsaved-edits';
import { dropPendingAttachments, trayIdOf } from './attaching/trays';
import { useDraftsStore } from './drafts-store';
import { resumeEdit } from './save-edited-message';
import { listStoredEdits, onEditInOtherPage, readStoredEdit } from './sending/edit-storage';
import { leaveUnsent } from './sending/send-conversation-message';
import { writingPlaceOf } from './writing-place';

/** Goes on with the edits of earlier pages whose chats are loaded. Calling this several times is harmless. */
export function restoreEdits(): void {
  for (const messageId of listStoredEdits()) void takeOver(messageId);
}

onEditInOtherPage((messageId) => void takeOver(messageId));

const awaited = new Set<string>();

/** Waits until no other page has the edit, and then goes on with it here. */
async function takeOver(messageId: string): Promise<void> {
  if (awaited.has(messageId) || findEdit(messageId)) return;
  awaited.add(messageId);
  const goOn = async () => {
    const edit = asRecord(await readStoredEdit(messageId)) as Partial<UnsavedEdit>;
    if (!edit.message || !findChat(edit.chatId ?? '') || findEdit(messageId)) return;
    resumeEdit(edit as UnsavedEdit);
    await untilSaved(messageId);
  };
  await whileNoOtherPageHas(messageId, goOn).catch(() => {
    // What cannot be opened now waits for the next start.
  });
  awaited.delete(messageId);
}

onMessagesRemoved(({ chatId, messageIds }) => {
  for (const id of messageIds ?? []) dropPendingAttachments(trayIdOf(chatId, { id }));
  for (const edit of Object.values(useUnsavedEdits.getState().edits)) {
    if (edit.chatId === chatId) followRemoval(edit, messageIds);
  }
});

/** Without ids, the chat has lost all its messages. */
function followRemoval(edit: UnsavedEdit, removedIds?: readonly string[]): void {
  const { id, parentMessageId } = edit.message;
  if (isRemovedHere(id)) return void withdraw(edit);
  // If the service still has to decide about the text, its refusal leads here again.
  if (edit.begun === undefined) return;
  if (removedIds?.includes(id)) {
    forgetEdit(edit);
    return leaveText(edit, edit.begun);
  }
  // The open chat tells by itself of the message that is being edited.
  const isGone = !removedIds || removedIds.includes(parentMessageId ?? '');
  if (isGone && id !== useUnsavedEdits.getState().openId) forgetEdit(edit);
}

/** Who deletes a message does not want its new text either, unless the service keeps the message. */
async function withdraw(edit: UnsavedEdit): Promise<void> {
  const { chatId, message } = edit;
  forgetEdit(edit);
  await afterRemoval(message.id);
  if (findMessage(chatId, message.id)) resumeEdit(edit);
}

/**
 * What somebody else has deleted during its edit becomes a draft, in which the user goes on. Who is writing something else by
 * now finds it in the chat, as an unsent message.
 */
function leaveText({ chatId, message }: UnsavedEdit, text: string): void {
  const { drafts, setDraft } = useDraftsStore.getState();
  const placeId = writingPlaceOf(chatId, message);
  const draft = entryOf(drafts, placeId);
  const isOpen = message.id === useUnsavedEdits.getState().openId;
  if (!draft || isOpen) setDraft(placeId, [draft, text].filter(Boolean).join('\n'));
  else leaveUnsent(chatId, text, message);
}
