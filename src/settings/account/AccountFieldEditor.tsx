import { useMutation } from '@tanstack/react-query';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { messageOf } from '../../core/api/api-errors';
import { isSameData } from '../../core/text/same-data';
import { useDraft } from '../../profile/editor/use-draft';
import { Btn } from '../../ui/controls/Btn';
import { Card, CardForm } from '../../ui/controls/Card';
import { Subpage } from '../../ui/controls/PageFrame';
import { Input } from '../../ui/controls/Input';
import { ACCOUNT_FIELD_EDITORS, type AccountField, saveAccountField } from './account-fields';

const MAX_LENGTH = 32;

interface AccountFieldEditorProps {
  field: AccountField;
  /** The stored text. */
  value: string;
  onClose: () => void;
}

/** A page for one field of the account. */
export function AccountFieldEditor({ field, value, onClose }: AccountFieldEditorProps) {
  const { label, hint } = ACCOUNT_FIELD_EDITORS[field];
  const { fields, typed, change, settle } = useDraft({ text: value });
  const toastIfLeft = useToastIfLeft();
  const { mutate, isPending, variables, error, reset } = useMutation({
    mutationFn: ({ text = '' }: typeof typed) => saveAccountField(field, text.trim()),
    onError: (refusal) => toastIfLeft('Не удалось сохранить изменения', refusal),
  });
  const isSaving = isPending && isSameData(variables, typed);

  const handleSave = () => {
    // The stored text may be newer than the one on this page.
    if (typed.text === undefined) return onClose();
    if (!typed.text.trim() || isSaving) return;
    mutate(typed, {
      onSuccess: () => {
        if (settle(typed)) onClose();
      },
    });
  };

  return (
    <Subpage title={label} onBack={onClose}>
      <Card>
        <CardForm onSubmit={handleSave}>
          <Input
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- the page was opened to type here
            autoFocus
            label={label}
            hint={hint}
            error={error && messageOf(error, 'Ошибка сохранения')}
            maxLength={MAX_LENGTH}
            autoComplete="off"
            value={fields.text}
            onChange={(event) => {
              change({ text: event.target.value });
              if (error) reset();
            }}
          />
          <Btn type="submit" disabled={isSaving}>
            {isSaving ? 'Сохранение...' : 'Сохранить'}
          </Btn>
        </CardForm>
      </Card>
    </Subpage>
  );
}
