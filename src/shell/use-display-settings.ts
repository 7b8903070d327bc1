import { useEffect } from 'react';
import { customizationPatch } from '../core/stores/customization';
import { saveSettings } from '../core/api/save-settings';
import { settingsChanges, useSettingsStore, withSettings } from '../core/stores/settings-store';
import { useSwitch } from '../core/stores/switches';
import { readRootTheme } from '../customization/root-theme';
import { storeLocalValue } from '../platform/browser/local-storage';
import { syncStatusBarTheme } from '../platform/browser/screen-mode';
import { readShell, type ShellState, useShellStore } from './shell-state';

/** Applies the settings for animations to the page, and the theme to the phone's bars. */
export function useDisplaySettings(): void {
  const theme = useSettingsStore((state) => state.settings?.theme);
  const animations = useSwitch('animations');
  const powerSaving = useSwitch('powerSaving');

  useEffect(() => {
    syncStatusBarTheme((theme ?? readRootTheme()) === 'dark').catch(() => {
      // The bars keep their colours.
    });
  }, [theme]);

  useEffect(() => {
    const { dataset } = document.documentElement;
    dataset.animations = String(animations);
    dataset.powerSaving = String(powerSaving);
    // The text size for pages of earlier releases, which a browser may still have in its cache.
    storeLocalValue('chat-font-size', '14');
  }, [animations, powerSaving]);
}

/** Creates the default customization for users without one. The customization page asks the user first. */
export function useCustomizationBlock(): void {
  const settings = useSettingsStore((state) => state.settings);
  const isAsking = useShellStore(isCustomizationOpen);
  useEffect(() => {
    // The address may have opened that page since the last rendering.
    if (settings && !isCustomizationOpen(readShell())) ensureCustomizationConfigured();
  }, [settings, isAsking]);
}

const isCustomizationOpen = ({ route, isSettingsDetailOpen }: ShellState): boolean =>
  route === 'settings' && isSettingsDetailOpen && useSettingsStore.getState().activeSection === 'customization';

function ensureCustomizationConfigured(): void {
  const { settings } = useSettingsStore.getState();
  if (!settings || settings.extendedSettings?.customization?.configured) return;
  // Another device may have a customization by now, which stays.
  const patch = customizationPatch((block) => block);
  settingsChanges
    .make(withSettings(patch), () => saveSettings(patch))
    .catch(() => {
      // This device also remembers the customization.
    });
}
