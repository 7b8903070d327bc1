import { useRef, useState } from 'react';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { messageOf } from '../../core/api/api-errors';
import { isSameData } from '../../core/text/same-data';

export interface SaveNote {
  hasFailed: boolean;
  text: string;
}

export interface ProfileSave {
  isBusy: boolean;
  /** Whether these values are being saved. Whoever has corrected them since can save again at once. */
  isSaving: (values: unknown) => boolean;
  /** The result of the last change. */
  note: SaveNote | null;
  /**
   * Runs a change and shows its result, unless the user saves again before that. If the change resolves with a text, this
   * text is shown. Resolves with true on success.
   */
  save: (change: () => Promise<unknown>, values?: unknown) => Promise<boolean>;
  /** Shows a failure that happened without a request. Without a text, the last message disappears. */
  tell: (failure?: string) => void;
}

const FAILURE = 'Не удалось сохранить изменения';

/** Saves the sections of the public profile. */
export function useProfileSave(): ProfileSave {
  const [running, setRunning] = useState<{ values: unknown } | null>(null);
  const [note, setNote] = useState<SaveNote | null>(null);
  const last = useRef(running);
  const toastIfLeft = useToastIfLeft();

  const save: ProfileSave['save'] = async (change, values) => {
    const own = { values };
    last.current = own;
    setRunning(own);
    setNote(null);
    let result: SaveNote;
    try {
      const words = await change();
      result = { hasFailed: false, text: typeof words === 'string' ? words : 'Изменения сохранены' };
    } catch (error) {
      result = { hasFailed: true, text: messageOf(error, FAILURE) };
      toastIfLeft(FAILURE, error);
    }
    if (last.current === own) {
      setNote(result);
      setRunning(null);
    }
    return !result.hasFailed;
  };

  return {
    isBusy: running !== null,
    isSaving: (values) => running !== null && isSameData(running.values, values),
    note,
    save,
    tell: (failure) => setNote(failure ? { hasFailed: true, text: failure } : null),
  };
}
