/** Android's own permissions and special settings. On other devices, the special settings count as granted. */

import { isAndroidApp } from '../app-kind';
import { pause } from '../browser/pause';
import { loadShellPlugins } from './shell';
import type { SpecialAccess } from './shell-plugins';

const FULL_SCREEN_RETRY_PAUSES_MS = [450, 1200];

/** Whether a permission is granted, by its full name ("android.permission.CAMERA"). */
export async function checkNativeAndroidPermission(name: string): Promise<boolean> {
  if (!isAndroidApp()) return false;
  const { AndroidAccess } = await loadShellPlugins();
  return (await AndroidAccess.checkPermission({ name })).granted;
}

/** Asks for several permissions at once. Returns which of them are granted now. */
export async function requestNativeAndroidPermissions(names: string[]): Promise<Record<string, boolean>> {
  if (!isAndroidApp()) return {};
  const { AndroidAccess } = await loadShellPlugins();
  return (await AndroidAccess.requestPermissions({ names })).granted;
}

/** Whether calls and alerts may cover the lock screen. */
const checkNativeFullScreenIntent = () => checkAccess('full-screen-intent');
export const requestNativeFullScreenIntent = () => requestAccess('full-screen-intent');

/** Like `checkNativeFullScreenIntent`, but gives Android time to notice a change that the user has just made. */
export async function checkFullScreenIntentWithRetry(): Promise<boolean> {
  for (const pauseMs of FULL_SCREEN_RETRY_PAUSES_MS) {
    if (await checkNativeFullScreenIntent()) return true;
    await pause(pauseMs);
  }
  return checkNativeFullScreenIntent();
}

/** Whether Android lets the app run in the background without saving battery. */
export const checkNativeBatteryOptimization = () => checkAccess('battery');
export const requestNativeBatteryOptimizationExemption = () => requestAccess('battery');

/** Whether the app may make sounds during "do not disturb". */
export const checkNativeNotificationPolicyAccess = () => checkAccess('notification-policy');
export const requestNativeNotificationPolicyAccess = () => requestAccess('notification-policy');

/** Whether the channel of emergency alerts is on and may show alerts over other apps. */
export const checkNativeEmergencyNotificationAccess = () => checkAccess('emergency-channel');
export const openNativeEmergencyNotificationSettings = () => requestAccess('emergency-channel');

/** Shows the app's files in the system's file manager. If that fails, opens the storage settings. */
export async function openNativeAppStorageFolder(): Promise<void> {
  if (!isAndroidApp()) return;
  const { AndroidAccess } = await loadShellPlugins();
  await AndroidAccess.openStorageFolder();
}

async function checkAccess(access: SpecialAccess): Promise<boolean> {
  if (!isAndroidApp()) return true;
  const { AndroidAccess } = await loadShellPlugins();
  return (await AndroidAccess.check({ access })).granted;
}

async function requestAccess(access: SpecialAccess): Promise<void> {
  if (!isAndroidApp()) return;
  const { AndroidAccess } = await loadShellPlugins();
  await AndroidAccess.request({ access });
}
