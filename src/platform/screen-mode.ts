import { isAndroidApp, isNativeApp } from './app-kind';
import { createHeldSwitch } from './held-switch';
import { loadShellPlugins } from './shell';

/** Makes the system's bars fit the theme: light signs on dark ground, dark signs on light. */
export async function syncStatusBarTheme(dark: boolean): Promise<void> {
  if (!isNativeApp()) {
    fitBrowserBars(dark);
    return;
  }
  const { SystemBars, SystemBarsStyle } = await import('@capacitor/core');
  await SystemBars.setStyle({ style: dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light });
}

/** Hides the screen from recordings and from the list of recent apps while any holder wants it. */
export const setNativeSecureScreen = createHeldSwitch(async (on) => {
  if (!isNativeApp()) return;
  const { ScreenControl } = await loadShellPlugins();
  await ScreenControl.setSecure({ on });
});

/** Hides or shows Android's system bars, and tells which of the two is now the case. */
export async function setNativeImmersiveMode(enabled: boolean): Promise<{ enabled: boolean }> {
  if (!isAndroidApp()) return { enabled: false };
  const { ScreenControl } = await loadShellPlugins();
  return { enabled: (await ScreenControl.setImmersive({ on: enabled })).on };
}

/** Changes the icon by which the phone's home screen shows the app. */
export async function setNativeAppIcon(icon: string): Promise<void> {
  if (!isNativeApp()) return;
  const { ScreenControl } = await loadShellPlugins();
  await ScreenControl.setAppIcon({ icon });
}

/**
 * The page brings one colour for a light and one for a dark system. The theme of the app may differ from the
 * system's, so the fitting colour is made to hold for both.
 */
function fitBrowserBars(dark: boolean): void {
  for (const meta of document.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]')) {
    meta.dataset.scheme ??= meta.media.includes('dark') ? 'dark' : 'light';
    meta.media = (meta.dataset.scheme === 'dark') === dark ? 'all' : 'not all';
  }
}
