/** What becomes of the new text of a message when the page that has it ends, or when the message is deleted. */

import { keepTrying, nextChance } from '../core/on-return';
import { freshChats } from '../core/realtime/chat-list-loader';
import { findChat, findMessage, useChatStore } from '../core/stores/chat-store';
import { onMessagesRemoved } from '../core/stores/removal-news';
import { afterRemoval, isRemovedHere } from '../core/stores/remove-while';
import { asRecord, entryOf } from '../core/text/values';
import { editLock, findEdit, forgetEdit, ownEdit, type UnsavedEdit, useUnsavedEdits } from '../message/unsaved-edits';
import { waitUntilFree } from '../platform/browser/page-locks';
import { dropPendingAttachments, movePendingAttachments, trayIdOf } from './attaching/trays';
import { useDraftsStore } from './drafts-store';
import { resumeEdit } from './save-edited-message';
import { readStored } from './send-edited-text';
import { listStoredEdits, readStoredEdit } from './sending/edit-storage';
import { leaveUnsent } from './sending/send-conversation-message';
import { hasBegunMessage, writingPlaceOf } from './writing-place';

/** Goes on with the edits that no page has any more. Calling this several times is harmless. */
export function restoreEdits(): void {
  for (const messageId of listStoredEdits()) {
    if (findEdit(messageId) || awaited.has(messageId)) continue;
    awaited.add(messageId);
    void takeOver(messageId).finally(() => awaited.delete(messageId));
  }
}

const awaited = new Set<string>();

async function takeOver(messageId: string): Promise<void> {
  while (!(await ownEdit(messageId, () => restoreEdit(messageId)))) {
    await waitUntilFree(editLock(messageId));
    // The other page may only be loading again. Then it goes on by itself, where the user sees it.
    await nextChance();
  }
}

async function restoreEdit(messageId: string): Promise<void> {
  // What cannot be opened now is tried again later, as is an edit whose chat is still being loaded.
  const edit = await readStoredEdit(messageId).catch(() => null);
  const { chatId, message } = asRecord(edit) as Partial<UnsavedEdit>;
  if (!message || !chatId || !findChat(chatId) || findEdit(messageId)) return;
  resumeEdit(edit as UnsavedEdit);
  void followEarlierRemoval(edit as UnsavedEdit);
}

/** Without an open page, nobody has heard of a deletion. */
async function followEarlierRemoval(edit: UnsavedEdit): Promise<void> {
  const { chatId, message } = edit;
  // What is being sent now finds out by itself.
  if (findEdit(message.id)?.sent) return;
  await freshChats();
  // Who has left the chat finds none of its messages.
  if (!findChat(chatId)) return;
  const { deletedId } = await keepTrying(() => readStored(edit));
  if (deletedId) useChatStore.getState().removeMessage(chatId, deletedId);
}

onMessagesRemoved(({ chatId, messageIds }) => {
  for (const id of messageIds ?? []) leaveFiles(chatId, id);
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

/** If somebody else has deleted the message, its new files go on waiting. But they must not join another text. */
function leaveFiles(chatId: string, id: string): void {
  const trayId = trayIdOf(chatId, { id });
  const placeId = writingPlaceOf(chatId, findEdit(id)?.message ?? findMessage(chatId, id));
  const isFree = !hasBegunMessage(placeId) || id === useUnsavedEdits.getState().openId;
  const isWanted = findChat(chatId) && !isRemovedHere(id) && isFree;
  if (isWanted) movePendingAttachments(trayId, placeId);
  else dropPendingAttachments(trayId);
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
