import { useMutation } from '@tanstack/react-query';
import { messageOf } from '../../core/api/api-errors';
import { isSameData } from '../../core/text/same-data';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { useDraft } from './use-draft';

interface DraftFormOptions<Fields> {
  /** Saves the edited fields. */
  send: (typed: Partial<Fields>) => Promise<unknown>;
  /** The title above the reason if the user has left the form before it fails. */
  failureTitle: string;
  /** Called when everything that was typed is saved. */
  onClose: () => void;
}

/** A form that closes once it is saved. Until then, the user can correct the fields and save them again. */
export function useDraftForm<Fields extends Record<string, string>>(
  stored: Fields,
  { send, failureTitle, onClose }: DraftFormOptions<Fields>,
) {
  const toastIfLeft = useToastIfLeft();
  const { mutate, isPending, variables, error, reset } = useMutation({
    mutationFn: send,
    onError: (refusal) => toastIfLeft(failureTitle, refusal),
  });
  const isSaving = (values: Partial<Fields>) => isPending && isSameData(variables, values);
  const { fields, typed, change, settle } = useDraft(stored, isSaving);
  const forgetFailure = () => {
    if (error) reset();
  };

  return {
    fields,
    /** Only the edited fields. */
    typed,
    change: (patch: Partial<Fields>) => {
      change(patch);
      forgetFailure();
    },
    save: () => {
      const onSuccess = () => {
        if (settle(typed)) onClose();
      };
      mutate(typed, { onSuccess });
    },
    /** Whether the fields are being saved as they stand there now. */
    isSaving: isSaving(typed),
    /** Whether any save is under way. */
    isBusy: isPending,
    /** Why the last save has failed. */
    failure: error && messageOf(error, 'Ошибка сохранения'),
    forgetFailure,
  };
}
