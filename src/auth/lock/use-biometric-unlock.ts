import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { onAppStateChange } from '../../platform/browser/app-state';
import { authenticateNativeBiometric, isNativeBiometricAvailable } from '../../platform/phone/biometrics';
import { openLock } from './open-lock';
import { isBiometricUnlockEnabledSync } from './passcode-lock';

const PROMPT_DELAY_MS = 220;

/** Opens the lock by finger or face. Asks once when `mayAsk` becomes true, and again when the user wants this. */
export function useBiometricUnlock(mayAsk: boolean): { isOffered: boolean; isBusy: boolean; ask: () => void } {
  const [isOffered, setIsOffered] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const hasAsked = useRef(false);

  useEffect(() => {
    if (!isBiometricUnlockEnabledSync()) return;
    isNativeBiometricAvailable().then(setIsOffered, () => setIsOffered(false));
  }, []);

  const ask = async () => {
    if (isBusy) return;
    hasAsked.current = true;
    setIsBusy(true);
    const isRecognised = await authenticateNativeBiometric('Подтвердите вход').catch(() => false);
    setIsBusy(false);
    if (isRecognised) openLock();
  };

  const askOnce = useEffectEvent(() => {
    // The app often locks while it goes to the background, where the user would not see the question.
    if (!hasAsked.current && document.visibilityState === 'visible') void ask();
  });
  useEffect(() => {
    if (!isOffered || !mayAsk) return;
    let timer = setTimeout(() => askOnce(), PROMPT_DELAY_MS);
    const stopWatching = onAppStateChange(() => {
      clearTimeout(timer);
      timer = setTimeout(() => askOnce(), PROMPT_DELAY_MS);
    });
    return () => {
      clearTimeout(timer);
      stopWatching();
    };
  }, [isOffered, mayAsk]);

  return { isOffered, isBusy, ask: () => void ask() };
}
