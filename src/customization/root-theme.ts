/** The theme on the page's root element, and on the device, so that the next page starts with it. */

import { storeLocalValue } from '../platform/local-storage';

export type ThemeMode = 'light' | 'dark';
export type ThemePreset = 'system' | 'user';

export const THEME_KEY = 'chat-theme';
export const THEME_PRESET_KEY = 'chat-theme-preset';

export const readRootTheme = (): ThemeMode => (document.documentElement.dataset.theme === 'dark' ? 'dark' : 'light');

export function setRootTheme(theme: ThemeMode): void {
  setRootAttribute('theme', theme);
  storeLocalValue(THEME_KEY, theme);
}

/** "user" brings the user's own colours into force. */
export function setRootThemePreset(preset: ThemePreset): void {
  setRootAttribute('themePreset', preset);
  storeLocalValue(THEME_PRESET_KEY, preset);
}

/** Writing an attribute makes the browser look at every style anew, even when nothing changed. */
function setRootAttribute(name: 'theme' | 'themePreset', value: string): void {
  const { dataset } = document.documentElement;
  if (dataset[name] !== value) dataset[name] = value;
}
