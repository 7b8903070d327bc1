import { useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import { Modal } from '../../ui/layers/Modal';
import styles from './Editor.module.css';

interface ContactCodeDialogProps {
  /** The address or number that has received the code. */
  target: string;
  isBusy: boolean;
  /** The reason why the last code was refused. */
  error?: string;
  onConfirm: (code: string) => void;
  onClose: () => void;
}

const CODE_LENGTH = 6;

/** Asks for the code that proves that the new address belongs to the user. */
export function ContactCodeDialog({ target, isBusy, error, onConfirm, onClose }: ContactCodeDialogProps) {
  const [code, setCode] = useState('');
  const isReady = code.length === CODE_LENGTH && !isBusy;

  const close = () => {
    if (!isBusy) onClose();
  };
  return (
    <Modal title="Подтверждение контакта" className={styles.codeDialog} onClose={close}>
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          if (isReady) onConfirm(code);
        }}
      >
        <p>Введите код, отправленный на {target}</p>
        <Input
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- the dialog was opened to type here
          autoFocus
          label="Код подтверждения"
          inputMode="numeric"
          autoComplete="one-time-code"
          error={error}
          className={styles.code}
          value={code}
          onChange={(event) => setCode(event.target.value.replace(/\D/g, '').slice(0, CODE_LENGTH))}
        />
        <div className={styles.pair}>
          <Btn variant="secondary" disabled={isBusy} onClick={onClose}>
            Отмена
          </Btn>
          <Btn type="submit" disabled={!isReady}>
            {isBusy ? 'Проверяем…' : 'Подтвердить'}
          </Btn>
        </div>
      </form>
    </Modal>
  );
}
