/*
 * Collects a new passcode in two rounds and stores it when both match. It draws only the keypad,
 * so the caller provides the screen around it.
 */
import { useState } from 'react';
import { useLockStore } from '../../auth/lock/lock-store';
import { setPasscode } from '../../auth/lock/passcode-lock';
import { PinPad } from '../../auth/lock/PinPad';

interface PasscodeSetupProps {
  /** How long the app can stay unused before the new passcode locks it. */
  lockAfterMs: number;
  onDone: () => void;
}

/** Asks for a new passcode twice. */
export function PasscodeSetup({ lockAfterMs, onDone }: PasscodeSetupProps) {
  // Null means that the first round is running. Otherwise it holds the code to be repeated.
  const [firstCode, setFirstCode] = useState<string | null>(null);
  const [error, setError] = useState('');

  // Goes back to the first round. After 1234 and 1243, the next code counts as a new first one.
  const startAgain = (reason: string) => {
    setError(reason);
    setFirstCode(null);
    return false;
  };
  const handleCode = async (code: string) => {
    if (firstCode === null) {
      setFirstCode(code);
      setError('');
      return true;
    }
    if (code !== firstCode) return startAgain('Коды не совпадают');
    try {
      await setPasscode(code, lockAfterMs);
    } catch {
      return startAgain('Не удалось сохранить код-пароль');
    }
    // Set only after the passcode is stored, so a failed save does not show the lock as on.
    useLockStore.getState().setEnabled(true);
    onDone();
    return true;
  };

  const isConfirming = firstCode !== null;
  return (
    <PinPad
      title={isConfirming ? 'Повторите код-пароль' : 'Придумайте код-пароль'}
      subtitle={isConfirming ? undefined : '4 цифры'}
      error={error}
      onComplete={handleCode}
    />
  );
}
