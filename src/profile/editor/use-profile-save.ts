import { useRef, useState } from 'react';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { messageOf } from '../../core/api/api-errors';

export interface SaveNote {
  hasFailed: boolean;
  text: string;
}

export interface ProfileSave {
  isBusy: boolean;
  /** The result of the last change. */
  note: SaveNote | null;
  /**
   * Runs a change and shows its result. If the change resolves with a text, this text is shown. Resolves with true on
   * success.
   */
  save: (change: () => Promise<unknown>) => Promise<boolean>;
  /** Shows a failure that happened without a request. Without a text, the last message disappears. */
  tell: (failure?: string) => void;
}

const FAILURE = 'Не удалось сохранить изменения';

/** Saves the sections of the public profile, one at a time. */
export function useProfileSave(): ProfileSave {
  const [isBusy, setBusy] = useState(false);
  const [note, setNote] = useState<SaveNote | null>(null);
  const isRunning = useRef(false);
  const toastIfLeft = useToastIfLeft();

  const save: ProfileSave['save'] = async (change) => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setNote(null);
    let result: SaveNote;
    try {
      const words = await change();
      result = { hasFailed: false, text: typeof words === 'string' ? words : 'Изменения сохранены' };
    } catch (error) {
      result = { hasFailed: true, text: messageOf(error, FAILURE) };
      toastIfLeft(FAILURE, error);
    }
    setNote(result);
    setBusy(false);
    isRunning.current = false;
    return !result.hasFailed;
  };

  return { isBusy, note, save, tell: (failure) => setNote(failure ? { hasFailed: true, text: failure } : null) };
}
