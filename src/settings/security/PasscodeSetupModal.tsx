import { useEffect, useRef, useState } from 'react';
import { useLockStore } from '../../auth/lock/lock-store';
import { setPasscode } from '../../auth/lock/passcode-lock';
import { PinPad } from '../../auth/lock/PinPad';
import { setNativeSecureScreen } from '../../platform/screen-mode';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Layer } from '../../ui/layers/Layer';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useModalDismiss } from '../../ui/layers/use-modal-dismiss';
import security from './Security.module.css';

interface PasscodeSetupModalProps {
  /** After how long the app locks with the new code. */
  lockAfterMs: number;
  onClose: () => void;
}

/** Asks for a new passcode twice, on the whole screen. */
export function PasscodeSetupModal({ lockAfterMs, onClose }: PasscodeSetupModalProps) {
  const screen = useRef<HTMLDivElement>(null);
  const [firstCode, setFirstCode] = useState<string | null>(null);
  const [error, setError] = useState('');
  useModalDismiss(screen, onClose);
  useFocusInside(screen);

  useEffect(() => {
    void setNativeSecureScreen(true, 'passcode-setup');
    return () => void setNativeSecureScreen(false, 'passcode-setup');
  }, []);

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
    useLockStore.getState().setEnabled(true);
    onClose();
    return true;
  };

  const isConfirming = firstCode !== null;
  return (
    <Layer>
      <div
        ref={screen}
        role="dialog"
        aria-modal="true"
        aria-label="Код-пароль"
        tabIndex={-1}
        className={security.setup}
      >
        <IconBtn icon="close" title="Отмена" className={security.cancel} onClick={onClose} />
        <PinPad
          title={isConfirming ? 'Повторите код-пароль' : 'Придумайте код-пароль'}
          subtitle={isConfirming ? undefined : '4 цифры'}
          error={error}
          onComplete={handleCode}
        />
      </div>
    </Layer>
  );
}
