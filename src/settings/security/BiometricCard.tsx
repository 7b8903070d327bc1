/*
 * Shows a switch for fingerprint and face unlock and stores the choice for this device. Turning it
 * on takes a passcode and then a successful check by the phone, while turning it off takes
 * neither. The stored flag and the state of the switch are changed together, and the outcome
 * appears as a message under the title.
 */
import { useEffect, useState } from 'react';
import { isBiometricUnlockEnabledSync, setBiometricUnlockEnabledSync } from '../../auth/lock/passcode-lock';
import { authenticateNativeBiometric, isNativeBiometricAvailable } from '../../platform/phone/biometrics';
import { Card } from '../../ui/controls/Card';
import { SwitchRow } from '../../ui/controls/Rows';

interface BiometricCardProps {
  isLockOn: boolean;
  /** Fingerprint and face unlock need a passcode. Without one, the user has to set it first. */
  onNeedPasscode: () => void;
}

export function BiometricCard({ isLockOn, onNeedPasscode }: BiometricCardProps) {
  // Starts as false, so a switch that is off stays disabled until the phone has answered. One that
  // is already on can still be turned off without support.
  const isAvailable = useBiometricAvailability();
  // Passed as a function, so the stored flag is read only on the first render.
  const [isOn, setOn] = useState(isBiometricUnlockEnabledSync);
  const [isBusy, setBusy] = useState(false);
  const [message, setMessage] = useState('');

  const toggleBiometricUnlock = async (wanted: boolean) => {
    setMessage('');
    if (!wanted) {
      setBiometricUnlockEnabledSync(false);
      setOn(false);
      return;
    }
    if (!isLockOn) {
      setMessage('Сначала включите код-пароль, потом подключите отпечаток или лицо.');
      onNeedPasscode();
      return;
    }
    setBusy(true);
    // A check that throws counts as refused. Otherwise `setBusy(false)` would not run and the
    // switch would stay disabled.
    const isRecognised = await authenticateNativeBiometric('Подтвердите подключение биометрии').catch(() => false);
    setBusy(false);
    if (isRecognised) {
      setBiometricUnlockEnabledSync(true);
      setOn(true);
    }
    setMessage(
      isRecognised ? 'Биометрия подключена для этого устройства.' : 'Подтверждение отменено или не прошло проверку.',
    );
  };

  return (
    <Card>
      <SwitchRow
        icon="shield"
        tone="purple"
        title="Вход по отпечатку или лицу"
        note={
          <>
            {isAvailable
              ? 'Подключается только на этом устройстве и работает вместе с код-паролем'
              : 'Устройство или браузер не сообщает о поддержке биометрии'}
            {message && <br />}
            <span role="status">{message}</span>
          </>
        }
        on={isOn}
        disabled={isBusy || (!isAvailable && !isOn)}
        onChange={(wanted) => void toggleBiometricUnlock(wanted)}
      />
    </Card>
  );
}

function useBiometricAvailability(): boolean {
  const [isAvailable, setAvailable] = useState(false);
  useEffect(() => {
    // The answer may arrive after the card has gone, and is then dropped.
    let isWanted = true;
    isNativeBiometricAvailable()
      .then((available) => isWanted && setAvailable(available))
      .catch(() => {
        // A phone that does not answer counts as one without fingerprint and face unlock.
      });
    return () => {
      isWanted = false;
    };
  }, []);
  return isAvailable;
}
