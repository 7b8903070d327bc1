/*
 * Keeps the switch for Android's background service in step with the phone. The phone's state is
 * read on mount and again on two app events, and overrides the saved setting once known. Toggling
 * shows the new position first, then prepares the phone and saves the setting.
 */
import { useEffect, useState } from 'react';
import { useSettingsActions } from '../../core/api/use-settings-actions';
import { onAppEvent } from '../../core/events';
import { isSwitchOn } from '../../core/stores/switches';
import { isAndroidApp } from '../../platform/app-kind';
import { getNativePushKeepAliveState } from '../../platform/phone/push';
import { prepareNativePushRuntime } from '../delivery/keep-alive';
import { ensureBackgroundDelivery } from '../delivery/notification-permission';

/** Whether the background service of Android runs. The state that the phone reports wins over the saved setting. */
export function useBackgroundSwitch() {
  const { settings, updateExtended } = useSettingsActions();
  const [reported, setReported] = useState<boolean | null>(null);

  useEffect(() => {
    if (!isAndroidApp()) return;
    // An answer that arrives after unmounting is dropped.
    let isOver = false;
    const read = async () => {
      try {
        const { configured, enabled } = await getNativePushKeepAliveState();
        // An unconfigured phone reports nothing, so `isOn` keeps its previous source.
        if (!isOver && configured) setReported(enabled);
      } catch {
        // The switch shows the saved setting instead.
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
    setReported(isOn);
    // Started before the setting is saved but awaited after it, so saving does not wait for the
    // phone.
    const runtime = prepareNativePushRuntime({ backgroundService: isOn });
    updateExtended('backgroundMessageService', isOn);
    await runtime;
    if (isOn) await ensureBackgroundDelivery();
  };
  // `??` lets a reported false win over a saved true.
  return { isOn: reported ?? isSwitchOn('backgroundMessageService', { settings }), toggle };
}
