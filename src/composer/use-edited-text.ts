import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { isRecent } from '../core/is-recent';
import type { Message } from '../core/records/message';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';

/** Unsaved edits by message id. If the user left the chat during an edit, the changed text is restored here. */
const unfinished = new Map<string, string>();

/** Deleted messages whose editing is about to end. */
const deleted = new Set<string>();

/** Call this before ending an edit because its message was deleted. The changed text then becomes a draft. */
export const keepEditOf = (messageId: string): void => void deleted.add(messageId);

/** Who presses Enter so soon after somebody has deleted the message still wants to save it, not to send a new one. */
const SAVE_PRESS_MS = 1000;

/**
 * Shows the text of the edited message. Afterwards the draft comes back. The returned function tells whether a press on
 * "send" was meant for a message that has just been deleted.
 */
export function useEditedText(
  edited: Message | null | undefined,
  field: TextField,
  draft: ComposerDraft,
): () => boolean {
  const deletedAt = useRef(0);
  const takeOver = useEffectEvent((id: string) => {
    field.write(unfinished.get(id) ?? edited?.text ?? '');
    unfinished.delete(id);
    field.focusAtEnd();
    return () => {
      const text = field.read();
      if (deleted.delete(id)) {
        deletedAt.current = Date.now();
        if (text.trim() && text !== edited?.text) draft.append(text);
      }
      draft.show();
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
  return () => isRecent(deletedAt.current, SAVE_PRESS_MS);
}
