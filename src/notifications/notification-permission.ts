/** The permission to notify, background delivery, and removing notifications from the phone's screen. */

import { checkNativeBatteryOptimization, requestNativeBatteryOptimizationExemption } from '../platform/android-access';
import { isAndroidApp, isNativeApp } from '../platform/app-kind';
import { requestPersistentStorage } from '../platform/local-storage';
import { checkPermission, type PermissionState, requestPermission } from '../platform/permissions';
import {
  checkNativePushPermission,
  getDeliveredNativePushes,
  removeDeliveredNativePushes,
  requestNativePushPermission as requestPushPermission,
} from '../platform/push';
import { prepareNativePushRuntime } from './keep-alive';
import { requestNativePushPermission } from './native-push';
import { pushText } from './push-data';
import { isForOtherAccount } from './push-audience';

export type NotificationPermissionState = 'granted' | 'denied' | 'prompt';

/** Reads the permission without asking the user. A device without notifications counts as "denied". */
export const getNotificationPermission = async (): Promise<NotificationPermissionState> =>
  known(await (isNativeApp() ? checkNativePushPermission() : checkPermission('notifications')));

export async function requestNotificationPermission(): Promise<NotificationPermissionState> {
  if (isAndroidApp()) return (await requestNativePushPermission()) ? 'granted' : 'denied';
  return known(await (isNativeApp() ? requestPushPermission() : requestPermission('notifications')));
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

/**
 * Removes the user's notifications of a chat from the phone's screen. Another account of the phone may be in the same
 * chat; its notifications stay.
 */
export async function clearDeliveredChatNotifications(chatId: string): Promise<void> {
  if (!isNativeApp()) return;
  try {
    const shown = (await getDeliveredNativePushes()).filter(
      ({ data = {}, tag }) =>
        (pushText(data, 'chatId') === chatId || tag === `chat:${chatId}`) && !isForOtherAccount(data),
    );
    if (shown.length > 0) await removeDeliveredNativePushes(shown);
  } catch {
    // The notifications stay until the user swipes them away.
  }
}
