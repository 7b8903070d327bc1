import { useState } from 'react';
import { useLockStore } from '../../auth/lock/lock-store';
import styles from '../Settings.module.css';
import { BiometricCard } from './BiometricCard';
import { DeviceKeyCard } from './DeviceKeyCard';
import { PasscodeCard } from './PasscodeCard';
import { PasscodeSetupModal } from './PasscodeSetupModal';
import { useLockDelay } from './use-lock-delay';

/** The key of this device, and what opens the app on it. */
export function SecuritySection() {
  const isLockOn = useLockStore((state) => state.enabled);
  const isLocked = useLockStore((state) => state.locked);
  const [lockAfterMs, setLockAfterMs] = useLockDelay(isLockOn);
  const [isSettingUp, setSettingUp] = useState(false);
  const setUp = () => setSettingUp(true);
  return (
    <div className={styles.stacks}>
      <DeviceKeyCard />
      <div>
        <PasscodeCard isOn={isLockOn} lockAfterMs={lockAfterMs} onPickDelay={setLockAfterMs} onSetUp={setUp} />
        {/* What it says holds for the present passcode. */}
        <BiometricCard key={String(isLockOn)} isLockOn={isLockOn} onNeedPasscode={setUp} />
      </div>
      {/* Both keypads hear the keyboard: whoever types at the lock must not set a new code below it. */}
      {isSettingUp && !isLocked && <PasscodeSetupModal lockAfterMs={lockAfterMs} onClose={() => setSettingUp(false)} />}
    </div>
  );
}
