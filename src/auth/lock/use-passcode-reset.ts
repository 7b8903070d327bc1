/*
 * Removes a forgotten passcode in two steps that share one busy flag and one error text. A request
 * stores the challenge from the service, and confirming sends its hash back together with the code
 * the user typed. Only when the service accepts them does the lock go off on this device.
 */
import { useState } from 'react';
import { readRefusalText } from '../../core/api/reply-body';
import { asRecord } from '../../core/text/values';
import { useLockStore } from './lock-store';
import { disablePasscode } from './passcode-lock';
import { type PasscodeResetChallenge, passcodeResetApi } from './passcode-reset-api';

const NOT_SENT = 'Не удалось отправить код. Проверьте интернет и попробуйте ещё раз.';
const WRONG_CODE = 'Неверный код подтверждения';

export interface PasscodeReset {
  /** Set while the user is entering the code that was sent. */
  challenge: PasscodeResetChallenge | null;
  isBusy: boolean;
  error: string;
  request: (channel?: string) => Promise<void>;
  confirm: (code: string) => Promise<void>;
  cancel: () => void;
}

/** Removes the lock with a one-time code. */
export function usePasscodeReset(): PasscodeReset {
  const [challenge, setChallenge] = useState<PasscodeResetChallenge | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState('');

  const run = async (action: () => Promise<void>, failure: string) => {
    if (isBusy) return;
    setIsBusy(true);
    setError('');
    try {
      await action();
    } catch (refusal) {
      const { data } = asRecord(asRecord(refusal).response);
      // The service's own words come first. The general text of the action stands in when the
      // reply holds none.
      setError(readRefusalText(data, ['message']) ?? failure);
    } finally {
      setIsBusy(false);
    }
  };

  return {
    challenge,
    isBusy,
    error,
    request: (channel) => run(async () => setChallenge(await passcodeResetApi.requestPasscodeReset(channel)), NOT_SENT),
    confirm: (code) =>
      run(async () => {
        // This must come first: a refused code throws here, so the stored passcode and the lock
        // stay as they were.
        await passcodeResetApi.verifyPasscodeReset(challenge?.hash ?? '', code);
        await disablePasscode();
        // The call above clears only stored values, so the running app has to be told separately.
        useLockStore.getState().setEnabled(false);
      }, WRONG_CODE),
    cancel: () => {
      setChallenge(null);
      setError('');
    },
  };
}
