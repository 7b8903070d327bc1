/** Keeps the theme on the page's root element and on the device, so that the next page starts with it. */

import type { UserTheme } from '../core/records/user';
import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';

export type ThemeMode = 'light' | 'dark';
type ThemePreset = 'system' | 'user';

export const THEME_KEY = 'chat-theme';
export const THEME_PRESET_KEY = 'chat-theme-preset';
const THEME_TOKENS_KEY = 'chat-theme-tokens';

export const readRootTheme = (): ThemeMode => (document.documentElement.dataset.theme === 'dark' ? 'dark' : 'light');

export function setRootTheme(theme: ThemeMode): void {
  setRootAttribute('theme', theme);
  storeLocalValue(THEME_KEY, theme);
}

/** "user" turns on the user's own colours. */
export function setRootThemePreset(preset: ThemePreset): void {
  setRootAttribute('themePreset', preset);
  storeLocalValue(THEME_PRESET_KEY, preset);
}

/** Stores the user's own colours for the first paint of the next page. Null deletes them. */
export function rememberThemeTokens(theme: UserTheme | null): void {
  storeLocalValue(THEME_TOKENS_KEY, theme && JSON.stringify(theme));
}

/** Applies the colours of the previous page until the settings arrive. */
export function applyRememberedTokens(mode: ThemeMode): void {
  const theme = readLocalJson(THEME_TOKENS_KEY) as Partial<UserTheme> | null;
  const { style } = document.documentElement;
  for (const [token, value] of Object.entries(theme?.[mode] ?? {})) style.setProperty(token, value);
}

/** Writing an attribute makes the browser recalculate all styles, even when the value is the same. */
function setRootAttribute(name: 'theme' | 'themePreset', value: string): void {
  const { dataset } = document.documentElement;
  if (dataset[name] !== value) dataset[name] = value;
}
