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

/** An address of the user's own, which counts once its owner has typed the code that went there. */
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
