import { useEffect, useRef } from 'react';
import { setNativeSecureScreen } from '../../platform/browser/screen-mode';
import { late, Nothing } from '../../ui/layers/late';
import { Layer } from '../../ui/layers/Layer';
import { IconTile } from '../../ui/look/IconTile';
import { useBackHandler } from '../../ui/hooks/use-back-handler';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useIsSomebodyIn } from '../use-current-user';
import { startAutoLock } from './auto-lock';
import { useLockStore } from './lock-store';
import { useShutOut } from './use-shut-out';
import styles from './LockScreen.module.css';

const LockPanel = late(() => import('./LockPanel').then((module) => module.LockPanel), Nothing);

/**
 * Locks the app, and covers it while it is locked. Mounted once, beside every page. Without a signed-in user, no lock
 * is shown: there is nothing to protect, and a forgotten passcode could not be removed.
 */
export function LockScreen() {
  const isEnabled = useLockStore((state) => state.enabled);
  const isLocked = useLockStore((state) => state.locked);
  const isSomebodyIn = useIsSomebodyIn();

  useEffect(() => {
    if (!isEnabled) return;
    // The keypad must also work without a network, so its code is loaded before the app locks.
    void LockPanel.preload();
    return startAutoLock();
  }, [isEnabled]);

  return isLocked && isSomebodyIn ? (
    <Layer>
      <Cover />
    </Layer>
  ) : null;
}

/** Hides the app from the first frame on, until the keypad has loaded. */
function Cover() {
  const cover = useRef<HTMLDivElement>(null);
  useShutOut(cover);
  useFocusInside(cover);
  useBackHandler(stayLocked);

  useEffect(() => {
    // A full-screen video would cover the lock.
    if (document.fullscreenElement) void document.exitFullscreen();
    void setNativeSecureScreen(true, 'lock');
    return () => void setNativeSecureScreen(false, 'lock');
  }, []);

  return (
    <div
      ref={cover}
      data-in-passing
      role="dialog"
      aria-modal="true"
      aria-label="Приложение заблокировано"
      tabIndex={-1}
      className={styles.cover}
    >
      <div className={styles.column}>
        <IconTile icon="lock" large />
        <LockPanel />
      </div>
    </div>
  );
}

/** "Back" does nothing here. It must not close anything below the lock. */
function stayLocked() {}
