import { useMemo, useState } from 'react';
import { useToastIfLeft } from '../ui/layers/refusals';
import type { UserTheme } from '../core/records/user';
import { useSettingsStore } from '../core/stores/settings-store';
import { useIsShown } from '../ui/hooks/use-is-shown';
import { readThemeValues } from './read-theme-values';
import { readRootTheme, type ThemeMode } from './root-theme';
import { EMPTY_THEME, isSameTheme, saveUserTheme } from './save-user-theme';
import { normalizeUserTheme } from './user-theme';

/** The theme in the editor. It changes the app only after it was saved. */
export function useThemeEditor() {
  const settings = useSettingsStore((state) => state.settings);
  const stored = settings?.extendedSettings;
  const [theme, setTheme] = useState<UserTheme>(() => normalizeUserTheme(stored?.userTheme));
  const [mode, setMode] = useState<ThemeMode>(() => settings?.theme ?? readRootTheme());
  const [isSaving, setIsSaving] = useState(false);
  const [status, setStatus] = useState('');
  const isOpen = useIsShown();
  const toastIfLeft = useToastIfLeft();

  const own = theme[mode];
  const shown = useMemo(() => readThemeValues(mode, own), [mode, own]);
  const isChanged = !isSameTheme(theme, stored?.userTheme);

  const edit = (changed: UserTheme) => {
    setTheme(changed);
    setStatus('');
  };

  const save = async ({ reset = false } = {}) => {
    if (isSaving || !settings) return;
    setIsSaving(true);
    setStatus('');
    try {
      await saveUserTheme(reset ? null : theme);
      if (!isOpen.current) return;
      if (reset) setTheme(EMPTY_THEME);
      setStatus(reset ? 'Системная тема восстановлена' : 'Тема сохранена и применена');
    } catch (error) {
      setStatus('Не удалось сохранить тему. Попробуйте ещё раз.');
      toastIfLeft('Не удалось сохранить тему', error);
    } finally {
      setIsSaving(false);
    }
  };

  return {
    mode,
    setMode,
    own,
    shown,
    isSaving,
    isLoaded: settings !== null,
    canSave: settings !== null && !isSaving && (isChanged || stored?.themePreset !== 'user'),
    status:
      status || (isChanged ? 'Есть несохранённые изменения' : 'Изменения появятся в мессенджере после сохранения.'),
    save,
    clear: () => edit(EMPTY_THEME),
    change: (token: string, value: string | undefined) => {
      const { [token]: _old, ...others } = own;
      edit({ ...theme, [mode]: value === undefined ? others : { ...others, [token]: value } });
    },
  };
}
