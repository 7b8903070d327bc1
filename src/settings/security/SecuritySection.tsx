import { useState } from 'react';
import { useLockStore } from '../../auth/lock/lock-store';
import { CardColumns } from '../../ui/controls/Card';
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
    <>
      <CardColumns>
        <div>
          <DeviceKeyCard />
        </div>
        <div>
          <PasscodeCard isOn={isLockOn} lockAfterMs={lockAfterMs} onPickDelay={setLockAfterMs} onSetUp={setUp} />
          {/* What it says holds for the present passcode. */}
          <BiometricCard key={String(isLockOn)} isLockOn={isLockOn} onNeedPasscode={setUp} />
        </div>
      </CardColumns>
      {/* Both keypads hear the keyboard: whoever types at the lock must not set a new code below it. */}
      {isSettingUp && !isLocked && <PasscodeSetupModal lockAfterMs={lockAfterMs} onClose={() => setSettingUp(false)} />}
    </>
  );
}
