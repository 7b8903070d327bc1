import type { HTMLInputTypeAttribute } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import styles from './Editor.module.css';

interface ContactCodeFieldProps {
  label: string;
  type: HTMLInputTypeAttribute;
  placeholder: string;
  value: string;
  setValue: (value: string) => void;
  onSave: () => void;
  busy: boolean;
}

/** A contact of the user. A new one is saved only after the user has entered the code that was sent to it. */
export function ContactCodeField({ value, setValue, onSave, busy, ...input }: ContactCodeFieldProps) {
  const isReady = value.trim() !== '' && !busy;
  return (
    <form
      noValidate
      className={styles.coded}
      onSubmit={(event) => {
        event.preventDefault();
        if (isReady) onSave();
      }}
    >
      <Input {...input} value={value} onChange={(event) => setValue(event.target.value)} />
      <Btn size="sm" type="submit" variant="soft" disabled={!isReady}>
        Получить код
      </Btn>
    </form>
  );
}
