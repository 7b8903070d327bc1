import { type FormEvent, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { cn } from '../../ui/cn';
import { Input } from '../../ui/controls/Input';
import settings from '../Settings.module.css';
import { ACCOUNT_FIELD_EDITORS, type AccountField, saveAccountField } from './account-fields';
import { AccountEditorHeader } from './AccountEditorHeader';
import styles from './Account.module.css';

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

  const handleSave = async (event: FormEvent) => {
    event.preventDefault();
    const wanted = text.trim();
    if (!wanted || isSaving) return;
    setSaving(true);
    const failure = await saveAccountField(field, wanted);
    setSaving(false);
    if (failure) setError(failure);
    else onClose();
  };

  return (
    <>
      <AccountEditorHeader title={label} onBack={onClose} />
      <form className={cn(settings.card, styles.form)} onSubmit={(event) => void handleSave(event)}>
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
      </form>
    </>
  );
}
