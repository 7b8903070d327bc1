/*
 * Combines what the phone says about its background service with the saved setting. Outside
 * Android nothing is read, so the saved value decides until somebody toggles. On Android the
 * mode-change and resume events trigger another reading.
 */
import { useEffect, useState } from 'react';
import { useSettingsActions } from '../core/api/use-settings-actions';
import { onAppEvent } from '../core/events';
import { isAndroidApp } from '../platform/app-kind';
import { getNativePushKeepAliveState } from '../platform/push';
import { prepareNativePushRuntime } from './keep-alive';
import { ensureBackgroundDelivery } from './notification-permission';

/** Whether Android keeps checking the registration while the app is closed: as the phone says, else as it was wished. */
export function useBackgroundSwitch() {
  const { settings, updateExtended } = useSettingsActions();
  const [reported, setReported] = useState<boolean | null>(null);

  useEffect(() => {
    if (!isAndroidApp()) return;
    let isOver = false;
    const read = async () => {
      try {
        // Both fields matter: `enabled` counts only when `configured` is true. A failed call
        // leaves the last known state in place.
        const { configured, enabled } = await getNativePushKeepAliveState();
        if (!isOver && configured) setReported(enabled);
      } catch {
        // The saved wish is shown instead.
      }
    };
    void read();
    const stops = [onAppEvent('chat-background-mode-change', read), onAppEvent('chat-app-resume', read)];
    return () => {
      isOver = true;
      for (const stop of stops) stop();
    };
  }, []);

  const toggle = async (isOn: boolean) => {
    // Moves the switch at once, before the phone has answered.
    setReported(isOn);
    const runtime = prepareNativePushRuntime({ backgroundService: isOn });
    updateExtended('backgroundMessageService', isOn);
    await runtime;
    // Runs only after the runtime is prepared; a rejection there skips this step and reaches the
    // caller.
    if (isOn) await ensureBackgroundDelivery();
  };
  // Missing settings count as off, since only a stored true passes the comparison.
  return { isOn: reported ?? settings?.extendedSettings?.backgroundMessageService === true, toggle };
}
