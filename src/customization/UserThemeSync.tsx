import { useLayoutEffect, useRef } from 'react';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { withReadableTexts } from './readable-texts';
import { readRootTheme, rememberThemeTokens, setRootTheme, setRootThemePreset, type ThemeMode } from './root-theme';
import { applyUserTheme, normalizeUserTheme } from './user-theme';

/** Keeps the page's theme in step with the signed-in user's settings. */
export function UserThemeSync() {
  const settings = useSettingsStore((state) => state.settings);
  const userId = useAuthStore((state) => state.user?.id);
  /** For users who have not chosen a theme. A refused first choice leads back to it. */
  const deviceTheme = useRef<ThemeMode>(undefined);

  useLayoutEffect(() => {
    // Until the settings arrive, the page keeps its last theme.
    if (userId && !settings) return;
    const own = userId ? settings : null;
    const theme = own ? (own.theme ?? (deviceTheme.current ??= readRootTheme())) : readRootTheme();
    const preset = own?.extendedSettings?.themePreset === 'user' ? 'user' : 'system';
    if (own) setRootTheme(theme);
    setRootThemePreset(preset);
    const tokens = preset === 'user' ? normalizeUserTheme(own?.extendedSettings?.userTheme) : null;
    rememberThemeTokens(
      tokens && {
        ...tokens,
        light: withReadableTexts(tokens.light, 'light'),
        dark: withReadableTexts(tokens.dark, 'dark'),
      },
    );
    applyUserTheme(document.documentElement, tokens, theme, tokens !== null);
  }, [settings, userId]);

  useLayoutEffect(() => () => applyUserTheme(document.documentElement, null, 'light', false), []);

  return null;
}
