import { applyRememberedTokens, THEME_KEY, THEME_PRESET_KEY } from '../../customization/root-theme';
import { applyRememberedRoom } from '../../notifications/notice-room';
import { isNativeApp } from '../../platform/app-kind';
import { readLocalValue } from '../../platform/local-storage';

/** Applies the saved theme, and the room of an announcement, to the root element before the first paint. */
export default function initRoot(): void {
  const { style, dataset } = document.documentElement;
  style.fontSize = 'var(--font-size-md)';
  style.setProperty('text-size-adjust', '100%');
  style.setProperty('-webkit-text-size-adjust', '100%');
  if (isNativeApp()) dataset.native = 'true';
  const theme = readLocalValue(THEME_KEY) === 'dark' ? 'dark' : 'light';
  dataset.theme = theme;
  dataset.themePreset = readLocalValue(THEME_PRESET_KEY) === 'user' ? 'user' : 'system';
  if (dataset.themePreset === 'user') applyRememberedTokens(theme);
  applyRememberedRoom();
}
