import { useEffect, useState } from 'react';
import { getLockConfig, setLockAfter } from '../../auth/lock/passcode-lock';

/** How long the app can stay unused before it locks, and a function that changes this time. */
export function useLockDelay(isLockOn: boolean): [number, (lockAfterMs: number) => void] {
  const [lockAfterMs, setLockAfterMs] = useState(0);

  useEffect(() => {
    let isWanted = true;
    void getLockConfig().then((config) => isWanted && setLockAfterMs(config.lockAfterMs));
    return () => {
      isWanted = false;
    };
  }, [isLockOn]);

  const change = (delay: number) => {
    setLockAfterMs(delay);
    void setLockAfter(delay);
  };
  return [lockAfterMs, change];
}
