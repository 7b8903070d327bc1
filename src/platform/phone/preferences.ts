/** Settings that the shell stores outside the page. Browsers have none. */

import { isNativeApp } from '../app-kind';

/**
 * Loaded on first use: in a browser each function below returns before this call, so the plugin is
 * not fetched there.
 */
const loadPreferences = () => import('@capacitor/preferences');

export async function readPreference(key: string): Promise<string | null> {
  if (!isNativeApp()) return null;
  const { Preferences } = await loadPreferences();
  return (await Preferences.get({ key })).value;
}

export async function storePreference(key: string, value: string): Promise<void> {
  if (!isNativeApp()) return;
  const { Preferences } = await loadPreferences();
  await Preferences.set({ key, value });
}

export async function removePreference(key: string): Promise<void> {
  if (!isNativeApp()) return;
  const { Preferences } = await loadPreferences();
  await Preferences.remove({ key });
}

/**
 * This also drops the device id that push.ts stores here; findDeviceId takes it from local storage
 * at the next start, if that copy remains.
 */
export async function clearPreferences(): Promise<void> {
  if (!isNativeApp()) return;
  const { Preferences } = await loadPreferences();
  await Preferences.clear();
}
