/*
 * Collects a new passcode in two rounds and stores it when both match, inside a full screen of its
 * own. `onClose` serves both endings: the user cancels, or the code has been saved.
 */
import { useState } from 'react';
import { useLockStore } from '../../auth/lock/lock-store';
import { setPasscode } from '../../auth/lock/passcode-lock';
import { PinPad } from '../../auth/lock/PinPad';
import { PasscodeScreen } from './PasscodeScreen';

interface PasscodeSetupModalProps {
  /** How long the app can stay unused before the new passcode locks it. */
  lockAfterMs: number;
  onClose: () => void;
}

/** Asks for a new passcode twice, on the whole screen. */
export function PasscodeSetupModal({ lockAfterMs, onClose }: PasscodeSetupModalProps) {
  // Decides the round: null asks for a new code, a string waits for its repetition.
  const [firstCode, setFirstCode] = useState<string | null>(null);
  const [error, setError] = useState('');

  // Forgets the first code as well, since the typing mistake may have been in either round. The
  // reason stays visible until another first code is entered.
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
      // Awaited before the store is updated and the screen closes, so that a failed save leads
      // back to the first round.
      await setPasscode(code, lockAfterMs);
    } catch {
      return startAgain('Не удалось сохранить код-пароль');
    }
    useLockStore.getState().setEnabled(true);
    onClose();
    return true;
  };

  const isConfirming = firstCode !== null;
  return (
    <PasscodeScreen onClose={onClose}>
      <PinPad
        title={isConfirming ? 'Повторите код-пароль' : 'Придумайте код-пароль'}
        subtitle={isConfirming ? undefined : '4 цифры'}
        error={error}
        onComplete={handleCode}
      />
    </PasscodeScreen>
  );
}
