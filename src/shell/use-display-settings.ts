import { useEffect } from 'react';
import { defaultCustomization } from '../core/stores/customization';
import { saveSettings } from '../core/api/save-settings';
import { settingsChanges, useSettingsStore, withSettings } from '../core/stores/settings-store';
import { readRootTheme } from '../customization/root-theme';
import { storeLocalValue } from '../platform/local-storage';
import { syncStatusBarTheme } from '../platform/screen-mode';
import { readShell, type ShellState, useShellStore } from './shell-state';

/** Applies to the page what the settings say of motion, and to the phone's bars the theme. */
export function useDisplaySettings(): void {
  const theme = useSettingsStore((state) => state.settings?.theme);
  const animations = useSettingsStore((state) => state.settings?.animations ?? true);
  const powerSaving = useSettingsStore((state) => state.settings?.powerSaving ?? false);

  useEffect(() => {
    syncStatusBarTheme((theme ?? readRootTheme()) === 'dark').catch(() => {
      // The bars keep the colours they had.
    });
  }, [theme]);

  useEffect(() => {
    const { dataset } = document.documentElement;
    dataset.animations = String(animations);
    dataset.powerSaving = String(powerSaving);
    // The text size of pages from earlier releases, which a browser may still hold.
    storeLocalValue('chat-font-size', '14');
  }, [animations, powerSaving]);
}

/** Gives a user who has never shaped the interface the block with everything shown; the page for that asks first. */
export function useCustomizationBlock(): void {
  const settings = useSettingsStore((state) => state.settings);
  const isAsking = useShellStore(isCustomizationOpen);
  useEffect(() => {
    // The address may have opened the page since this was drawn.
    if (settings && !isCustomizationOpen(readShell())) ensureCustomizationConfigured();
  }, [settings, isAsking]);
}

const isCustomizationOpen = ({ route, isSettingsDetailOpen }: ShellState): boolean =>
  route === 'settings' && isSettingsDetailOpen && useSettingsStore.getState().activeSection === 'customization';

function ensureCustomizationConfigured(): void {
  const { settings } = useSettingsStore.getState();
  if (!settings || settings.extendedSettings?.customization?.configured) return;
  const patch = { extendedSettings: { customization: defaultCustomization() } };
  settingsChanges
    .make(withSettings(patch), () => saveSettings(patch))
    .catch(() => {
      // This device remembers the block too.
    });
}
