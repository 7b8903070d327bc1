import { useSettingsActions } from '../core/api/use-settings-actions';
import { readRootTheme, setRootTheme, type ThemeMode } from './root-theme';
import styles from './ThemeChoice.module.css';

const THEMES: { theme: ThemeMode; label: string }[] = [
  { theme: 'light', label: 'Светлая' },
  { theme: 'dark', label: 'Тёмная' },
];

/** Chooses between the light and the dark theme. The choice applies on all devices of the user. */
export function ThemeChoice() {
  const { settings, updateSetting } = useSettingsActions();
  const current = settings?.theme ?? readRootTheme();

  const handleChoose = (theme: ThemeMode) => {
    setRootTheme(theme); // Works before the settings are loaded, too.
    updateSetting({ theme });
  };

  return (
    <div role="group" aria-label="Цветовая тема" className={styles.themes}>
      {THEMES.map(({ theme, label }) => (
        <button
          key={theme}
          type="button"
          aria-pressed={theme === current}
          className={styles.theme}
          onClick={() => handleChoose(theme)}
        >
          <span data-theme={theme} data-theme-preset="system" className={styles.swatch}>
            <i />
            <i />
          </span>
          {label}
        </button>
      ))}
    </div>
  );
}
