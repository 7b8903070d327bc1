/*
 * Takes the digits of a code that was sent to the user and hands them to the `reset` object it was
 * given. Only the typed text is its own state: the busy flag, the error and the way back come from
 * `reset`. LockPanel shows this form while a challenge exists and keys it by the challenge's hash,
 * so a challenge with another hash mounts a new form.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import type { PasscodeReset } from './use-passcode-reset';
import type { PasscodeResetChallenge } from './passcode-reset-api';
import styles from './LockPanel.module.css';

const MIN_LENGTH = 4;
/**
 * Applied after everything but digits is removed, so a pasted "12-34 56" becomes "123456" and
 * loses no digit to the separators.
 */
const MAX_LENGTH = 8;

/** Asks for the one-time code that removes the lock. */
export function PasscodeResetForm({ reset, challenge }: { reset: PasscodeReset; challenge: PasscodeResetChallenge }) {
  const [code, setCode] = useState('');
  const { isBusy, error } = reset;
  const field = useRef<HTMLInputElement>(null);
  // Runs once per mount, so the field gets the focus again with each newly keyed form.
  useEffect(() => field.current?.focus(), []);

  const handleSubmit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load a page, which loses the state.
    event.preventDefault();
    void reset.confirm(code);
  };
  return (
    <form className={styles.form} onSubmit={handleSubmit}>
      <h2 className={styles.title}>Сброс код-пароля</h2>
      <p className={styles.text}>
        Мы отправили код на <b>{challenge.target}</b>
        {challenge.channel === 'sms' && ' по SMS'}. Введите его, чтобы снять код-пароль.
      </p>
      <Input
        ref={field}
        aria-label="Код из сообщения"
        placeholder="Код из сообщения"
        inputMode="numeric"
        autoComplete="one-time-code"
        value={code}
        error={error}
        onChange={(event) => setCode(event.target.value.replace(/\D/g, '').slice(0, MAX_LENGTH))}
      />
      <Btn type="submit" disabled={isBusy || code.length < MIN_LENGTH}>
        {isBusy ? 'Проверяем...' : 'Подтвердить'}
      </Btn>
      <div className={styles.links}>
        <Btn variant="ghost" size="sm" disabled={isBusy} onClick={() => void reset.request(challenge.channel)}>
          Отправить снова
        </Btn>
        <Btn variant="ghost" size="sm" onClick={reset.cancel}>
          Назад
        </Btn>
      </div>
    </form>
  );
}
