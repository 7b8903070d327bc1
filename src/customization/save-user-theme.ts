import { saveSettings } from '../core/api/save-settings';
import type { UserTheme } from '../core/records/user';
import { useSettingsStore } from '../core/stores/settings-store';
import { normalizeUserTheme } from './user-theme';

export const EMPTY_THEME: UserTheme = { version: 1, light: {}, dark: {} };

/**
 * Saves the user's theme, and applies it once the service has stored it. Null restores the built-in theme. Fails when
 * the service has stored something else.
 */
export async function saveUserTheme(edited: UserTheme | null): Promise<void> {
  const userTheme = normalizeUserTheme(edited ?? EMPTY_THEME);
  const themePreset = edited ? 'user' : 'system';
  const { extendedSettings: saved } = await saveSettings({ extendedSettings: { userTheme, themePreset } });
  if (saved?.themePreset !== themePreset || !isSameTheme(saved.userTheme, userTheme))
    throw new Error('Theme not stored');
  useSettingsStore.getState().patchSettings({ extendedSettings: { userTheme, themePreset } });
}

export const isSameTheme = (one: unknown, other: unknown): boolean =>
  JSON.stringify(normalizeUserTheme(one)) === JSON.stringify(normalizeUserTheme(other));
