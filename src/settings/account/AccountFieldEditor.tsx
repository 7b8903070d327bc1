/*
 * Edits one text field of the account, with the label, hint and saving rules looked up by `field`.
 * The draft form holds what was typed, `handleSave` decides whether there is anything to send, and
 * `saveAccountField` checks and stores it. An error thrown by that check takes the same path as a
 * refusal by the service.
 */
import { useDraftForm } from '../../profile/editor/use-draft-form';
import { Btn } from '../../ui/controls/Btn';
import { Card, CardForm } from '../../ui/controls/Card';
import { Subpage } from '../../ui/layers/Subpage';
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
  const { fields, typed, change, save, isSaving, failure } = useDraftForm(
    { text: value },
    {
      send: ({ text = '' }) => saveAccountField(field, text.trim()),
      failureTitle: 'Не удалось сохранить изменения',
      onClose,
    },
  );

  // An untouched field closes the page without a request. Typing only spaces does nothing and
  // leaves the page open. Typing " Анна " goes on to `save`, and `send` trims it to "Анна".
  const handleSave = () => {
    // The stored text may be newer than the one on this page.
    if (typed.text === undefined) onClose();
    else if (typed.text.trim()) save();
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
            error={failure}
            maxLength={MAX_LENGTH}
            autoComplete="off"
            value={fields.text}
            onChange={(event) => change({ text: event.target.value })}
          />
          <Btn type="submit" disabled={isSaving}>
            {isSaving ? 'Сохранение...' : 'Сохранить'}
          </Btn>
        </CardForm>
      </Card>
    </Subpage>
  );
}
