import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { nameHeir, readPlace, titleOf } from '../../ui/focus/lost-focus';
import { useSecondsLeft } from '../use-seconds-left';
import { formatCountdown } from './format-countdown';
import { openLock } from './open-lock';
import {
  clearFailedPasscode,
  getPasscodeLockoutRemaining,
  registerFailedPasscode,
  verifyPasscode,
} from './passcode-lock';
import { PasscodeResetForm } from './PasscodeResetForm';
import { PinPad } from './PinPad';
import { useBiometricUnlock } from './use-biometric-unlock';
import { usePasscodeReset } from './use-passcode-reset';
import styles from './LockPanel.module.css';

const findLockoutEnd = () => Date.now() + getPasscodeLockoutRemaining();

/** If the app was locked from the start, nothing had the focus before. Others return to where they were. */
function findFirstPlace(): Element | null {
  const place = readPlace();
  return place && !place.isLeft ? null : titleOf(document.body);
}

/** For users who are already in the app and want to change the lock. */
interface LockProof {
  /** The text below the title: "чтобы …". */
  purpose: string;
  /** Whether to start with a code from the service. */
  isForgotten: boolean;
  onProved: () => void;
}

/** The ways to open the lock: the passcode, finger or face, and a code from the service. */
export function LockPanel({ proof }: { proof?: LockProof }) {
  const [lockoutEnd, setLockoutEnd] = useState(findLockoutEnd);
  const [error, setError] = useState('');
  const lockoutSeconds = useSecondsLeft(lockoutEnd);
  const reset = usePasscodeReset();
  const biometrics = useBiometricUnlock(!proof && lockoutSeconds === 0 && !reset.challenge);

  const requestWhenForgotten = useEffectEvent(() => {
    if (proof?.isForgotten) void reset.request();
  });
  useEffect(() => requestWhenForgotten(), []);

  useLayoutEffect(() => () => nameHeir(findFirstPlace), []);

  const handleCode = async (code: string): Promise<boolean> => {
    // Another window may have started a lockout.
    const isLockedOut = getPasscodeLockoutRemaining() > 0;
    if (!isLockedOut && (await verifyPasscode(code))) {
      if (proof) {
        clearFailedPasscode();
        proof.onProved();
      } else openLock();
      return true;
    }
    const hasMoreTries = !isLockedOut && registerFailedPasscode() === 0;
    setError(hasMoreTries ? 'Неверный код-пароль' : '');
    setLockoutEnd(findLockoutEnd());
    return false;
  };

  // Every new code begins with an empty field.
  if (reset.challenge) {
    return <PasscodeResetForm key={reset.challenge.hash} reset={reset} challenge={reset.challenge} />;
  }
  const ways = (
    <div className={styles.ways}>
      {!proof && lockoutSeconds === 0 && biometrics.isOffered && (
        <Btn variant="soft" size="sm" icon="lock" disabled={biometrics.isBusy} onClick={biometrics.ask}>
          {biometrics.isBusy ? 'Проверяем...' : 'Войти по отпечатку или лицу'}
        </Btn>
      )}
      {reset.error && (
        <p role="alert" className={styles.error}>
          {reset.error}
        </p>
      )}
      <Btn variant="ghost" size="sm" disabled={reset.isBusy} onClick={() => void reset.request()}>
        {reset.isBusy ? 'Отправляем...' : 'Забыли код?'}
      </Btn>
    </div>
  );
  if (lockoutSeconds === 0) {
    return (
      <PinPad
        title="Введите код-пароль"
        subtitle={proof?.purpose ?? 'чтобы войти в мессенджер'}
        error={error}
        onComplete={handleCode}
      >
        {ways}
      </PinPad>
    );
  }
  return (
    <>
      <h2 className={styles.title}>Слишком много попыток</h2>
      <p className={styles.text}>Ввод код-пароля временно заблокирован. Попробуйте снова через</p>
      <p role="timer" className={styles.countdown}>
        {formatCountdown(lockoutSeconds)}
      </p>
      {ways}
    </>
  );
}
