import { useRef, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { readRefusalText } from '../../core/api/reply-body';
import { asRecord } from '../../core/text/values';

export interface SaveNote {
  hasFailed: boolean;
  text: string;
}

export interface ProfileSave {
  isBusy: boolean;
  /** How the last change went. */
  note: SaveNote | null;
  /** Runs a change and tells how it went, in the words that it resolves with if there are any; true for success. */
  save: (change: () => Promise<unknown>) => Promise<boolean>;
  /** Tells of a failure that needed no request; without a text, of nothing any more. */
  tell: (failure?: string) => void;
}

/** Saves the parts of the public profile one at a time. */
export function useProfileSave(): ProfileSave {
  const [isBusy, setBusy] = useState(false);
  const [note, setNote] = useState<SaveNote | null>(null);
  const isRunning = useRef(false);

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
      result = { hasFailed: true, text: describeProfileSaveError(error) };
    }
    setNote(result);
    setBusy(false);
    isRunning.current = false;
    return !result.hasFailed;
  };

  return { isBusy, note, save, tell: (failure) => setNote(failure ? { hasFailed: true, text: failure } : null) };
}

/** The service's own words, else what is known of the failure. */
const describeProfileSaveError = (error: unknown): string =>
  readRefusalText(asRecord(asRecord(error).response).data, ['message']) ??
  messageOf(error, 'Не удалось сохранить изменения');
