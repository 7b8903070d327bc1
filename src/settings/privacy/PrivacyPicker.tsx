import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { OptionList } from '../../ui/controls/OptionList';
import { Modal } from '../../ui/layers/Modal';
import { audiencesOf, type PrivacyAudience } from './privacy-fields';
import styles from './Privacy.module.css';

interface PrivacyPickerProps {
  field: string;
  label: string;
  /** The stored choice. */
  value: PrivacyAudience;
  /** `choice` is null when the user has chosen nothing. */
  onSave: (field: string, choice: PrivacyAudience | null) => Promise<void>;
  onClose: () => void;
}

/** Asks who may see or use something. The dialog stays open until the service has answered. */
export function PrivacyPicker({ field, label, value, onSave, onClose }: PrivacyPickerProps) {
  const [choice, setChoice] = useState<PrivacyAudience | null>(null);
  const { mutate: save, isPending: isSaving, isError } = useMutation({ mutationFn: () => onSave(field, choice) });

  return (
    // The dialog cannot be closed before the answer. Otherwise a late answer would close the next dialog, or a failure
    // would stay unseen.
    <Modal title={label} onClose={() => isSaving || onClose()}>
      <fieldset className={styles.choice} disabled={isSaving}>
        <OptionList label={label} options={audiencesOf(field)} value={choice ?? value} onPick={setChoice} />
      </fieldset>
      {isError && (
        <p role="alert" className={styles.error}>
          Не удалось сохранить настройку. Повторите попытку.
        </p>
      )}
      <div className={styles.actions}>
        <Btn variant="secondary" disabled={isSaving} onClick={onClose}>
          Отмена
        </Btn>
        <Btn disabled={isSaving} onClick={() => save(undefined, { onSuccess: onClose })}>
          Сохранить
        </Btn>
      </div>
    </Modal>
  );
}
