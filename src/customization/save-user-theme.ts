import { saveSettings } from '../core/api/save-settings';
import type { UserTheme } from '../core/records/user';
import { useSettingsStore } from '../core/stores/settings-store';
import type { ThemeMode } from './root-theme';
import { THEME_FIELDS } from './theme-fields';
import { normalizeUserTheme } from './user-theme';

/** What the user has changed, by token. Undefined restores the built-in value. */
export type ThemeEdits = Record<ThemeMode, Readonly<Record<string, string | undefined>>>;

export const NO_EDITS: ThemeEdits = { light: {}, dark: {} };

const BUILT_IN = Object.fromEntries(THEME_FIELDS.map(({ token }) => [token, undefined]));
export const ALL_BUILT_IN: ThemeEdits = { light: BUILT_IN, dark: BUILT_IN };

export function withEdits(stored: unknown, edits: ThemeEdits): UserTheme {
  const { light, dark } = normalizeUserTheme(stored);
  return normalizeUserTheme({ light: { ...light, ...edits.light }, dark: { ...dark, ...edits.dark } });
}

/**
 * Saves the edits, and applies the theme once the service has stored it. Another device may have changed other values.
 * Fails when the service has stored something else.
 */
export async function saveUserTheme(edits: ThemeEdits, themePreset: 'user' | 'system'): Promise<void> {
  const { extendedSettings: saved } = await saveSettings(({ extendedSettings }) => ({
    extendedSettings: { userTheme: withEdits(extendedSettings?.userTheme, edits), themePreset },
  }));
  const userTheme = normalizeUserTheme(saved?.userTheme);
  const isStored = saved?.themePreset === themePreset && isSameTheme(userTheme, withEdits(userTheme, edits));
  if (!isStored) throw new Error('Theme not stored');
  useSettingsStore.getState().patchSettings({ extendedSettings: { userTheme, themePreset } });
}

export const isSameTheme = (one: unknown, other: unknown): boolean =>
  JSON.stringify(normalizeUserTheme(one)) === JSON.stringify(normalizeUserTheme(other));
