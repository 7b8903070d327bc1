import { useMutation } from '@tanstack/react-query';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { Btn } from '../../ui/controls/Btn';
import { Card, CardForm } from '../../ui/controls/Card';
import { Subpage } from '../../ui/controls/PageFrame';
import { Input } from '../../ui/controls/Input';
import { ACCOUNT_FIELD_EDITORS, type AccountField, saveAccountField } from './account-fields';

const MAX_LENGTH = 32;

interface AccountFieldEditorProps {
  field: AccountField;
  value: string;
  onClose: () => void;
}

/** A page for one field of the account. */
export function AccountFieldEditor({ field, value, onClose }: AccountFieldEditorProps) {
  const { label, hint } = ACCOUNT_FIELD_EDITORS[field];
  const [text, setText] = useState(value);
  const toastIfLeft = useToastIfLeft();
  const { mutate, isPending, error, reset } = useMutation({
    mutationFn: (wanted: string) => saveAccountField(field, wanted),
    onError: (refusal) => toastIfLeft('Не удалось сохранить изменения', refusal),
  });

  const handleSave = () => {
    const wanted = text.trim();
    if (wanted && !isPending) mutate(wanted, { onSuccess: onClose });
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
            value={text}
            onChange={(event) => {
              setText(event.target.value);
              if (error) reset();
            }}
          />
          <Btn type="submit" disabled={isPending}>
            {isPending ? 'Сохранение...' : 'Сохранить'}
          </Btn>
        </CardForm>
      </Card>
    </Subpage>
  );
}
