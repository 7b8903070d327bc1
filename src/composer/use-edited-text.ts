import { useEffectEvent, useLayoutEffect } from 'react';
import type { Message } from '../core/records/message';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';

/** Shows a message's text while it is being edited. What stood there before comes back afterwards. */
export function useEditedText(edited: Message | null | undefined, field: TextField, draft: ComposerDraft): void {
  const takeOver = useEffectEvent(() => {
    draft.save();
    const textBefore = field.read();
    field.write(edited?.text ?? '');
    field.focusAtEnd();
    return () => field.write(textBefore);
  });
  const editedId = edited?.id;
  useLayoutEffect(() => (editedId ? takeOver() : undefined), [editedId]);
}
