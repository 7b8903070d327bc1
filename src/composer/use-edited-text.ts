import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { isRecent } from '../core/is-recent';
import type { Message } from '../core/records/message';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';

/**
 * Unsaved edits by message id. If the user left the chat during an edit, or the service has refused it, the changed text
 * is restored here.
 */
const unfinished = new Map<string, string>();

export const keepEditedText = (messageId: string, text: string): void => void unfinished.set(messageId, text);

/** Call this when the text is safe, or not wanted any more. The user may have changed it again since. */
export function forgetEditedText(messageId: string, text = unfinished.get(messageId)): void {
  if (unfinished.get(messageId) === text) unfinished.delete(messageId);
}

/** Deleted messages whose editing is about to end, and whether the user has deleted them. */
const deleted = new Map<string, boolean>();

/**
 * Call this before ending an edit because its message was deleted. The changed text then becomes a draft. Who deletes the
 * message does not want its new text either, so then it only returns with a message that the service keeps.
 */
export const keepEditOf = (messageId: string, isByUser: boolean): void => void deleted.set(messageId, isByUser);

/** Whether the user has deleted the message while its new text was being saved. */
export const takeOwnDeletion = (messageId: string): boolean =>
  deleted.get(messageId) === true && deleted.delete(messageId);

/** Who presses Enter so soon after somebody has deleted the message still wants to save it, not to send a new one. */
const SAVE_PRESS_MS = 1000;

/**
 * Shows the text of the edited message. Afterwards the draft comes back, and also while the edit that was `begun` is
 * being saved. The returned function tells whether a press on "send" was meant for a message that has just been deleted.
 */
export function useEditedText(
  edited: Message | null | undefined,
  begun: Message | null | undefined,
  field: TextField,
  draft: ComposerDraft,
): () => boolean {
  const deletedAt = useRef(0);
  const takeOver = useEffectEvent((id: string) => {
    field.write(unfinished.get(id) ?? edited?.text ?? '');
    unfinished.delete(id);
    return () => {
      const text = field.read();
      const isChanged = text.trim() !== '' && text !== edited?.text;
      const isByUser = deleted.get(id);
      deleted.delete(id);
      if (isByUser === false) deletedAt.current = Date.now();
      if (isByUser === false && isChanged) draft.append(text);
      if (isByUser && isChanged) unfinished.set(id, text);
      draft.show();
      // The cursor's place in the edited text means nothing in the draft.
      if (document.activeElement === field.ref.current) field.focusAtEnd();
    };
  });
  const leave = useEffectEvent(() => {
    if (edited && field.read() !== edited.text) unfinished.set(edited.id, field.read());
  });
  // This effect must run before the draft comes back. It runs only when the composer closes, not when an edit
  // ends.
  useLayoutEffect(() => () => leave(), []);
  const editedId = edited?.id;
  useLayoutEffect(() => (editedId ? takeOver(editedId) : undefined), [editedId]);
  // A refused text returns by itself. The user may be elsewhere by then.
  const focus = useEffectEvent(() => field.focusAtEnd());
  useLayoutEffect(() => {
    if (begun) focus();
  }, [begun]);
  return () => isRecent(deletedAt.current, SAVE_PRESS_MS);
}
