import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { isRecent } from '../core/is-recent';
import type { Message } from '../core/records/message';
import { findMessage } from '../core/stores/chat-store';
import { onMessagesRemoved } from '../core/stores/removal-news';
import { isRemovedHere } from '../core/stores/remove-while';
import { entryOf } from '../core/text/values';
import { type Edit, findKeptEdit, forgetEdit, keepEdit, useUnsavedEdits } from '../message/unsaved-edits';
import { dropPendingAttachments, trayIdOf } from './attaching/trays';
import { useDraftsStore } from './drafts-store';
import type { ComposerTarget } from './send-composer-message';
import { leaveUnsent } from './sending/send-conversation-message';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';
import { writingPlaceOf } from './writing-place';

/** Who deletes a message does not want its new text either. It only returns with a message that the service keeps. */
const withdrawn = new Map<string, Edit>();

onMessagesRemoved(({ chatId, messageIds }) => {
  const { kept, sent } = useUnsavedEdits.getState();
  // The requests about a message follow each other, so its deletion would wait for the new text.
  for (const { message, run } of sent) if (isRemovedHere(message.id)) run.abort();
  for (const id of messageIds ?? Object.keys(kept).filter((one) => kept[one]?.chatId === chatId)) {
    // The open chat tells of this one by itself. Somebody may only have cleared the history.
    if (!messageIds && id === editedId) continue;
    const edit = findKeptEdit(id);
    throwAway(id);
    if (edit && isRemovedHere(id)) withdrawn.set(id, edit);
    else if (edit && messageIds) keepText(edit);
  }
});

function throwAway(messageId: string): void {
  forgetEdit(messageId);
  dropPendingAttachments(trayIdOf('', { id: messageId }));
}

/** The message whose text stands in the field. */
let editedId: string | null = null;

/**
 * What somebody else has deleted during its edit becomes a draft, in which the user goes on. Who is writing something else by
 * now finds it in the chat, as an unsent message.
 */
function keepText({ chatId, message, text }: Edit): void {
  const { drafts, setDraft } = useDraftsStore.getState();
  const placeId = writingPlaceOf(chatId, message);
  const draft = entryOf(drafts, placeId);
  if (!draft || message.id === editedId) setDraft(placeId, [draft, text].filter(Boolean).join('\n'));
  else leaveUnsent(chatId, text, message);
}

/** Many people press everything twice. */
const SECOND_PRESS_MS = 400;
/** Who presses Enter so soon after somebody has deleted the message still wants to save it, not to send a new one. */
const SAVE_PRESS_MS = 1000;

interface EditPlace extends Pick<ComposerTarget, 'editingMsg' | 'onCancelEdit'> {
  chatId: string;
  field: TextField;
  draft: ComposerDraft;
}

/** Shows the text of the edited message, and the draft again afterwards. */
export function useEditedText({ chatId, editingMsg, onCancelEdit, field, draft }: EditPlace) {
  const isForEdit = useRef<() => boolean>(() => false);
  const takeOver = useEffectEvent((message: Message) => {
    const { id } = message;
    editedId = id;
    const edit = findKeptEdit(id) ?? withdrawn.get(id);
    if (edit) keepEdit(edit);
    withdrawn.delete(id);
    field.write((edit ?? message).text);
    field.focusAtEnd();
    return () => {
      editedId = null;
      draft.show();
      // The cursor's place in the edited text means nothing in the draft.
      if (document.activeElement === field.ref.current) field.focusAtEnd();
      const endedAt = Date.now();
      const shown = field.read();
      const isDeleted = !findMessage(chatId, id) && !isRemovedHere(id);
      if (isDeleted) isForEdit.current = () => isRecent(endedAt, SAVE_PRESS_MS);
      else isForEdit.current = () => isRecent(endedAt, SECOND_PRESS_MS) && field.read() === shown;
    };
  });
  useLayoutEffect(() => (editingMsg ? takeOver(editingMsg) : undefined), [editingMsg]);

  return {
    /** Call this after a change by the user. Each letter is kept at once. */
    noteChange: () => {
      if (!editingMsg) return;
      const text = field.read();
      // What the chat shows may have changed since: another device has edited it, or the service has refused an earlier edit.
      if (text === findMessage(chatId, editingMsg.id)?.text) forgetEdit(editingMsg.id);
      else keepEdit({ chatId, message: editingMsg, text });
    },
    /** Throws the new text and files away. */
    cancel: () => {
      if (editingMsg) throwAway(editingMsg.id);
      onCancelEdit?.();
    },
    /** Whether a press on "send" is still meant for the edit that has just ended, and not for the draft. */
    isForEdit: () => isForEdit.current(),
  };
}
