import { useEffectEvent, useLayoutEffect } from 'react';
import type { Message } from '../core/records/message';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';

/** What was changed in a message when its chat was left, by message: whoever goes on editing it finds that. */
const unfinished = new Map<string, string>();

/** Shows a message's text while it is being edited. What stood there before comes back afterwards. */
export function useEditedText(edited: Message | null | undefined, field: TextField, draft: ComposerDraft): void {
  const takeOver = useEffectEvent((id: string) => {
    draft.save();
    const textBefore = field.read();
    field.write(unfinished.get(id) ?? edited?.text ?? '');
    unfinished.delete(id);
    field.focusAtEnd();
    return () => field.write(textBefore);
  });
  const leave = useEffectEvent(() => {
    if (edited && field.read() !== edited.text) unfinished.set(edited.id, field.read());
  });
  // Before the text goes back: only a composer that is left comes here, not one whose editing has ended.
  useLayoutEffect(() => () => leave(), []);
  const editedId = edited?.id;
  useLayoutEffect(() => (editedId ? takeOver(editedId) : undefined), [editedId]);
}
