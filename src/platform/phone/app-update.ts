/** Installs a newer package of the app, on phones that allow this without a store. */

import type { PluginListenerHandle } from '@capacitor/core';
import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

export async function nativeAllowApkUpdate(): Promise<boolean> {
  if (!isNativeApp()) return false;
  const { AppUpdate } = await loadShellPlugins();
  return (await AppUpdate.isAllowed()).allowed;
}

/** Whether the user allows the app to install packages. */
export async function nativeCanInstallUnknownApps(): Promise<{ granted: boolean }> {
  const { AppUpdate } = await loadAppUpdate();
  return AppUpdate.canInstall();
}

/** Opens the settings page for this permission. */
export async function nativeOpenInstallSettings(): Promise<void> {
  const { AppUpdate } = await loadAppUpdate();
  await AppUpdate.openInstallSettings();
}

/** Reports the bytes of the next download. */
export async function onUpdateDownloadProgress(
  listener: (progress: { downloaded: number; total: number }) => void,
): Promise<PluginListenerHandle> {
  const { AppUpdate } = await loadAppUpdate();
  return AppUpdate.addListener('progress', listener);
}

/** Downloads a package and returns its path. */
export async function nativeDownloadUpdate(url: string): Promise<{ path: string }> {
  const { AppUpdate } = await loadAppUpdate();
  return AppUpdate.download({ url });
}

/** Passes a package to the system's installer, after checking that it is this app with the same signature. */
export async function nativeInstallUpdate(path: string): Promise<void> {
  const { AppUpdate } = await loadAppUpdate();
  const { genuine } = await AppUpdate.verify({ path });
  if (!genuine) throw new Error('Загруженный файл не прошёл проверку подписи');
  await AppUpdate.install({ path });
}

async function loadAppUpdate() {
  if (!isNativeApp()) throw new Error('App update unavailable');
  return loadShellPlugins();
}
