import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { isRecent } from '../core/is-recent';
import { onReturn } from '../core/on-return';
import { findMessage } from '../core/stores/chat-store';
import { isRemovedHere } from '../core/stores/remove-while';
import { findEdit, updateEdit, useUnsavedEdits } from '../message/unsaved-edits';
import { dropPendingAttachments, trayIdOf } from './attaching/trays';
import { restoreEdits } from './left-edits';
import type { ComposerTarget } from './send-composer-message';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';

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
  const takeOver = useEffectEvent(() => {
    if (!editingMsg) return undefined;
    const { id, text } = editingMsg;
    useUnsavedEdits.setState({ openId: id });
    field.write(findEdit(id)?.begun ?? text);
    field.focusAtEnd();
    return () => {
      useUnsavedEdits.setState({ openId: null });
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
  useLayoutEffect(() => takeOver(), [editingMsg?.id]);
  /** Otherwise, the user's first change would undo what somebody else has corrected since. */
  const showCorrection = useEffectEvent(() => {
    if (editingMsg && !findEdit(editingMsg.id)) field.write(editingMsg.text);
  });
  useLayoutEffect(() => showCorrection(), [editingMsg?.text]);
  // The messages in sight must not look as if the service had refused their new texts.
  useEffect(() => {
    restoreEdits();
    return onReturn(restoreEdits);
  }, [chatId]);

  return {
    /** Call this after a change by the user. Each letter is kept at once. */
    noteChange: () => {
      if (!editingMsg) return;
      const text = field.read();
      // What the chat shows may have changed since: another device has edited it, or the service has refused an earlier edit.
      const isShown = text === findMessage(chatId, editingMsg.id)?.text;
      updateEdit(chatId, editingMsg, { begun: isShown ? undefined : text });
    },
    /** Throws the new text and files away. */
    cancel: () => {
      if (editingMsg) {
        updateEdit(chatId, editingMsg, { begun: undefined });
        dropPendingAttachments(trayIdOf(chatId, editingMsg));
      }
      onCancelEdit?.();
    },
    /** Whether a press on "send" is still meant for the edit that has just ended, and not for the draft. */
    isForEdit: () => isForEdit.current(),
  };
}
