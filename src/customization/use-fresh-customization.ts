import { useEffect } from 'react';
import { saveSettings } from '../core/api/save-settings';
import { onAppEvent } from '../core/events';
import { useSettingsStore } from '../core/stores/settings-store';

/**
 * Takes over what other pages and devices have changed, at first and whenever the user comes back: every change here
 * saves the whole block, and would undo theirs.
 */
export function useFreshCustomization(): void {
  useEffect(() => {
    let isOver = false;
    const refresh = async () => {
      const askedAt = Date.now();
      // An empty change: the answer has all settings, with the saves before it.
      const settings = await saveSettings({});
      if (!isOver && settings.extendedSettings) useSettingsStore.getState().setSettings(settings, askedAt);
    };
    // Without a network, what is known here stands.
    const handleReturn = () => void refresh().catch(() => {});
    handleReturn();
    const stopListening = onAppEvent('chat-app-resume', handleReturn);
    return () => {
      isOver = true;
      stopListening();
    };
  }, []);
}
