import { getLastAccountId } from '../../auth/last-account';
import { tellOtherPages } from '../../auth/page-start';
import { applyRememberedTokens, THEME_KEY, THEME_PRESET_KEY } from '../../customization/root-theme';
import { applyRememberedRoom } from '../../notifications/service-notices/notice-room';
import { isNativeApp } from '../../platform/app-kind';
import { readLocalValue } from '../../platform/browser/local-storage';
import { addMissingFunctions } from '../../platform/browser/missing-functions';

/**
 * Applies the saved theme, and the room of an announcement, to the root element before the first paint. Tells the other
 * pages that this one starts.
 */
export default function initRoot(): void {
  addMissingFunctions();
  tellOtherPages();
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
  if (getLastAccountId()) preloadFonts();
}

/**
 * Known visitors have the fonts on their device, and see the first text in them. On a first visit, the fonts load when
 * the first text needs them, because they would delay the scripts on a slow line.
 */
function preloadFonts(): void {
  for (const font of document.querySelectorAll<HTMLLinkElement>('[rel="known-font"]')) font.rel = 'preload';
}
