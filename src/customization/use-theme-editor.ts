/*
 * Keeps the user's edits apart from the stored theme and merges the two on every change, so that a
 * newer stored theme shows through wherever nothing was edited. The merged theme feeds the preview
 * values, the check for unsaved changes and the buttons. Saving sends only the edits, and they are
 * dropped once the store holds the saved theme.
 */
import { useMemo, useState } from 'react';
import { confirmAction } from '../ui/layers/confirm-action';
import { useUnsavedForm } from '../ui/layers/covers';
import { useToastIfLeft } from '../ui/layers/refusals';
import { useSettingsStore } from '../core/stores/settings-store';
import { useIsShown } from '../ui/hooks/use-is-shown';
import { readThemeValues } from './read-theme-values';
import { readRootTheme, type ThemeMode } from './root-theme';
import { ALL_BUILT_IN, isSameTheme, NO_EDITS, saveUserTheme, type ThemeEdits, withEdits } from './save-user-theme';

/** The theme in the editor. It changes the app only after it was saved. What the user does not edit follows other devices. */
export function useThemeEditor() {
  const settings = useSettingsStore((state) => state.settings);
  const stored = settings?.extendedSettings;
  const [edits, setEdits] = useState(NO_EDITS);
  const [mode, setMode] = useState<ThemeMode>(() => settings?.theme ?? readRootTheme());
  const [isSaving, setIsSaving] = useState(false);
  const [status, setStatus] = useState('');
  const isOpen = useIsShown();
  const toastIfLeft = useToastIfLeft();

  // An edit that is undefined hides the stored value and is then dropped as invalid, which leaves
  // the built-in one.
  const theme = useMemo(() => withEdits(stored?.userTheme, edits), [stored?.userTheme, edits]);
  const own = theme[mode];
  const shown = useMemo(() => readThemeValues(mode, own), [mode, own]);
  const isChanged = !isSameTheme(theme, stored?.userTheme);
  useUnsavedForm(isChanged && !isSaving);

  const edit = (changed: ThemeEdits) => {
    setEdits(changed);
    setStatus('');
  };

  // An empty theme has nothing to lose, so no question is asked.
  const mayReset = async () =>
    isSameTheme(theme, null) ||
    (await confirmAction('Ваши цвета, шрифты и тени пропадут в светлой и тёмной теме.', 'Сбросить'));

  const save = async ({ reset = false } = {}) => {
    if (isSaving || !settings || (reset && !(await mayReset()))) return;
    setIsSaving(true);
    setStatus('');
    try {
      await (reset ? saveUserTheme(ALL_BUILT_IN, 'system') : saveUserTheme(edits, 'user'));
      // The finally block still runs after this return.
      if (!isOpen.current) return;
      // By now saveUserTheme has put the saved theme into the store, so the values stay the same
      // without the edits. Dropping them earlier would show the old theme, and a failed save would
      // lose them.
      setEdits(NO_EDITS);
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
    // Only edits the form, in both modes; nothing is stored until save runs. A save with reset
    // stores at once and also turns the system preset on.
    clear: async () => (await mayReset()) && edit(ALL_BUILT_IN),
    change: (token: string, value: string | undefined) =>
      edit({ ...edits, [mode]: { ...edits[mode], [token]: value } }),
  };
}
