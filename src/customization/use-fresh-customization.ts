import { useEffect } from 'react';
import { saveSettings } from '../core/api/save-settings';
import { useSettingsStore } from '../core/stores/settings-store';

/**
 * Takes over what other devices have changed since this page was opened: every change here saves the whole block, and
 * would undo theirs.
 */
export function useFreshCustomization(): void {
  useEffect(() => {
    let isOver = false;
    const known = extendedSettings();
    const refresh = async () => {
      // An empty change: the answer has all settings, with the saves before it.
      const { customization, userTheme, themePreset } = (await saveSettings({})).extendedSettings ?? {};
      const isUntouched = known && extendedSettings() === known;
      if (isOver || !isUntouched || !customization?.configured) return;
      useSettingsStore.getState().patchSettings({ extendedSettings: { customization, userTheme, themePreset } });
    };
    refresh().catch(() => {}); // Without a network, what is known here stands.
    return () => {
      isOver = true;
    };
  }, []);
}

const extendedSettings = () => useSettingsStore.getState().settings?.extendedSettings;
