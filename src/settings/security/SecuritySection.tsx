import { useState } from 'react';
import { LockPanel } from '../../auth/lock/LockPanel';
import { useLockStore } from '../../auth/lock/lock-store';
import { disablePasscode } from '../../auth/lock/passcode-lock';
import { CardColumns } from '../../ui/controls/Card';
import { BiometricCard } from './BiometricCard';
import { DeviceKeyCard } from './DeviceKeyCard';
import { type LockWish, PasscodeCard } from './PasscodeCard';
import { PasscodeScreen } from './PasscodeScreen';
import { PasscodeSetup } from './PasscodeSetup';
import security from './Security.module.css';
import { useLockDelay } from './use-lock-delay';

/** The key of this device, and the lock of the app. */
export function SecuritySection() {
  const isLockOn = useLockStore((state) => state.enabled);
  const [lockAfterMs, setLockAfterMs] = useLockDelay(isLockOn);
  /** The delay for a new passcode, while the user is choosing one. */
  const [newDelay, setNewDelay] = useState<number | null>(null);
  const [wish, setWish] = useState<LockWish | null>(null);
  const setUp = () => setNewDelay(lockAfterMs);
  const endSetup = () => setNewDelay(null);
  // A code from the service has removed the lock, so no proof is needed any more.
  if (wish && !isLockOn) {
    setWish(null);
    if (wish === 'change') setUp();
  }
  const fulfil = () => {
    setWish(null);
    if (wish === 'change') setUp();
    else void switchLockOff();
  };
  return (
    <>
      <CardColumns>
        <div>
          <DeviceKeyCard />
        </div>
        <div>
          <PasscodeCard
            isOn={isLockOn}
            lockAfterMs={lockAfterMs}
            onPickDelay={setLockAfterMs}
            onSetUp={setUp}
            onWish={setWish}
          />
          {/* The card starts again with each passcode, because its texts belong to the current one. */}
          <BiometricCard key={String(isLockOn)} isLockOn={isLockOn} onNeedPasscode={setUp} />
        </div>
      </CardColumns>
      {/* The new code follows on the same screen. Another one would take its first digit for a second press. */}
      {(wish || newDelay !== null) && (
        <PasscodeScreen onClose={wish ? () => setWish(null) : endSetup}>
          {wish ? (
            <div className={security.proof}>
              <LockPanel
                proof={{
                  purpose: wish === 'change' ? 'чтобы изменить его' : 'чтобы отключить его',
                  isForgotten: wish === 'reset',
                  onProved: fulfil,
                }}
              />
            </div>
          ) : (
            <PasscodeSetup lockAfterMs={newDelay ?? 0} onDone={endSetup} />
          )}
        </PasscodeScreen>
      )}
    </>
  );
}

async function switchLockOff(): Promise<void> {
  await disablePasscode();
  useLockStore.getState().setEnabled(false);
}
