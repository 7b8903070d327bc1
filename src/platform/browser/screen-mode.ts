import { isAndroidApp, isNativeApp } from '../app-kind';
import { createHeldSwitch } from './held-switch';
import { loadShellPlugins } from '../phone/shell';

/** Adapts the system's bars to the theme: light icons on a dark background, or dark icons on a light one. */
export async function syncStatusBarTheme(dark: boolean): Promise<void> {
  if (!isNativeApp()) {
    fitBrowserBars(dark);
    return;
  }
  const { SystemBars, SystemBarsStyle } = await import('@capacitor/core');
  await SystemBars.setStyle({ style: dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light });
}

/** Hides the screen from recordings and from the list of recent apps while at least one holder wants this. */
export const setNativeSecureScreen = createHeldSwitch(async (on) => {
  if (!isNativeApp()) return;
  const { ScreenControl } = await loadShellPlugins();
  await ScreenControl.setSecure({ on });
});

/** Hides or shows Android's system bars. Returns whether they are hidden now. */
export async function setNativeImmersiveMode(enabled: boolean): Promise<{ enabled: boolean }> {
  if (!isAndroidApp()) return { enabled: false };
  const { ScreenControl } = await loadShellPlugins();
  return { enabled: (await ScreenControl.setImmersive({ on: enabled })).on };
}

/** Changes the app's icon on the phone's home screen. */
export async function setNativeAppIcon(icon: string): Promise<void> {
  if (!isNativeApp()) return;
  const { ScreenControl } = await loadShellPlugins();
  await ScreenControl.setAppIcon({ icon });
}

/**
 * The page has one colour for light systems and one for dark ones. The app's theme may differ from the system's, so the
 * colour that fits the theme is used on both.
 */
function fitBrowserBars(dark: boolean): void {
  for (const meta of document.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]')) {
    meta.dataset.scheme ??= meta.media.includes('dark') ? 'dark' : 'light';
    meta.media = (meta.dataset.scheme === 'dark') === dark ? 'all' : 'not all';
  }
}
