/** The permission to notify, and background delivery. */

import {
  checkNativeBatteryOptimization,
  requestNativeBatteryOptimizationExemption,
} from '../../platform/phone/android-access';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { requestPersistentStorage } from '../../platform/browser/local-storage';
import { checkPermission, type PermissionState, requestPermission } from '../../platform/browser/permissions';
import { askPhoneForPushPermission, checkNativePushPermission } from '../../platform/phone/push';
import { prepareNativePushRuntime } from './keep-alive';
import { requestNativePushPermission } from './native-push';

export type NotificationPermissionState = 'granted' | 'denied' | 'prompt';

/** Reads the permission without asking the user. A device without notifications counts as "denied". */
export const getNotificationPermission = async (): Promise<NotificationPermissionState> =>
  known(await (isNativeApp() ? checkNativePushPermission() : checkPermission('notifications')));

export async function requestNotificationPermission(): Promise<NotificationPermissionState> {
  if (isAndroidApp()) return (await requestNativePushPermission()) ? 'granted' : 'denied';
  return known(await (isNativeApp() ? askPhoneForPushPermission() : requestPermission('notifications')));
}

const known = (state: PermissionState): NotificationPermissionState => (state === 'unavailable' ? 'denied' : state);

/**
 * Lets notifications arrive while the app is closed. Android may otherwise stop the app to save battery, and browsers
 * may delete its data.
 */
export async function ensureBackgroundDelivery({ backgroundService = false } = {}): Promise<void> {
  if (!isAndroidApp()) {
    await requestPersistentStorage();
    return;
  }
  if (backgroundService) await prepareNativePushRuntime({ backgroundService });
  try {
    if (!(await checkNativeBatteryOptimization())) await requestNativeBatteryOptimizationExemption();
  } catch {
    // Pushes still arrive without it, but sometimes late.
  }
}
