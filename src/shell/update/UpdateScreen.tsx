/*
 * Drives the update store while mounted: it checks at once, then every minute while the page is
 * visible, and resumes when the app becomes active. The dialog follows from the store's phase and
 * manifest.
 */
import { useEffect } from 'react';
import { onAppStateChange } from '../../platform/browser/app-state';
import { useAppUpdateStore } from './app-update-store';
import { UpdateDialog } from './UpdateDialog';

const CHECK_EVERY_MS = 60_000;

/** Looks for newer releases of the phone app, and fills the screen when there is one. */
export function UpdateScreen() {
  const isIdle = useAppUpdateStore(({ phase }) => phase === 'idle');
  const manifest = useAppUpdateStore((state) => state.manifest);

  useEffect(() => {
    const { check, resume } = useAppUpdateStore.getState();
    void check();
    const timer = setInterval(() => {
      if (!document.hidden) void check();
    }, CHECK_EVERY_MS);
    const stop = onAppStateChange((isActive) => {
      if (isActive) void resume();
    });
    return () => {
      clearInterval(timer);
      stop();
    };
  }, []);

  // Dismissing sets the phase to idle but keeps the manifest, so both are tested.
  return manifest && !isIdle ? <UpdateDialog manifest={manifest} /> : null;
}
