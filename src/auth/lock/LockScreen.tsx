import { useLockStore } from './lock-store';

/** Covers the app while it is locked; mounted once, beside the main screen. */
export function LockScreen() {
  const isLocked = useLockStore((state) => state.locked);
  return isLocked ? <div /> : null;
}
