import { useLayoutEffect, useRef } from 'react';
import type { Settings } from '../core/records/user';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { readRootTheme, rememberThemeTokens, setRootTheme, setRootThemePreset } from './root-theme';
import { applyUserTheme, normalizeUserTheme } from './user-theme';

interface Seen {
  userId?: string;
  settings?: Settings | null;
  /** Whether the settings still belong to the previous account, because the new ones are loading. */
  isStale: boolean;
}

/** Keeps the page's theme in step with the signed-in user's settings. */
export function UserThemeSync() {
  const settings = useSettingsStore((state) => state.settings);
  const userId = useAuthStore((state) => state.user?.id);
  const seen = useRef<Seen>({ isStale: false });

  useLayoutEffect(() => {
    const last = seen.current;
    const isStale = settings === last.settings && (last.isStale || userId !== last.userId);
    seen.current = { userId, settings, isStale };
    // Until the settings arrive, the page keeps its last theme.
    if (userId && !settings && !last.userId) return;

    const own = userId && !isStale ? settings : null;
    const theme = own?.theme ?? readRootTheme();
    const preset = own?.extendedSettings?.themePreset === 'user' ? 'user' : 'system';
    if (own?.theme) setRootTheme(theme);
    setRootThemePreset(preset);
    const tokens = preset === 'user' ? normalizeUserTheme(own?.extendedSettings?.userTheme) : null;
    rememberThemeTokens(tokens);
    applyUserTheme(document.documentElement, tokens, theme, tokens !== null);
  }, [settings, userId]);

  useLayoutEffect(() => () => applyUserTheme(document.documentElement, null, 'light', false), []);

  return null;
}
