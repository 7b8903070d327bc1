import { useState } from 'react';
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
  const [error, setError] = useState<string>();
  const [isSaving, setSaving] = useState(false);

  const handleSave = async () => {
    const wanted = text.trim();
    if (!wanted || isSaving) return;
    setSaving(true);
    const failure = await saveAccountField(field, wanted);
    setSaving(false);
    if (failure) setError(failure);
    else onClose();
  };

  return (
    <Subpage title={label} onBack={onClose}>
      <Card>
        <CardForm onSubmit={() => void handleSave()}>
          <Input
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- the page was opened to type here
            autoFocus
            label={label}
            hint={hint}
            error={error}
            maxLength={MAX_LENGTH}
            autoComplete="off"
            value={text}
            onChange={(event) => {
              setText(event.target.value);
              setError(undefined);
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
