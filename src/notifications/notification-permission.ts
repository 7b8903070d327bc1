/** Whether this device may notify, what keeps notifications coming, and taking back what the phone shows. */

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

/** Reads the permission without asking the user. A device that cannot notify counts as one that may not. */
export const getNotificationPermission = async (): Promise<NotificationPermissionState> =>
  known(await (isNativeApp() ? checkNativePushPermission() : checkPermission('notifications')));

export async function requestNotificationPermission(): Promise<NotificationPermissionState> {
  if (isAndroidApp()) return (await requestNativePushPermission()) ? 'granted' : 'denied';
  return known(await (isNativeApp() ? requestPushPermission() : requestPermission('notifications')));
}

const known = (state: PermissionState): NotificationPermissionState => (state === 'unavailable' ? 'denied' : state);

/** Lets notifications come while nobody uses the app: Android saves battery on it, browsers forget its data. */
export async function ensureBackgroundDelivery({ backgroundService = false } = {}): Promise<void> {
  if (!isAndroidApp()) {
    await requestPersistentStorage();
    return;
  }
  if (backgroundService) await prepareNativePushRuntime({ backgroundService });
  try {
    if (!(await checkNativeBatteryOptimization())) await requestNativeBatteryOptimizationExemption();
  } catch {
    // Pushes come without it too, only later at times.
  }
}

/** Takes the user's notifications of a chat from the phone's screen; another account may be in the same chat. */
export async function clearDeliveredChatNotifications(chatId: string): Promise<void> {
  if (!isNativeApp()) return;
  try {
    const shown = (await getDeliveredNativePushes()).filter(
      ({ data = {}, tag }) =>
        (pushText(data, 'chatId') === chatId || tag === `chat:${chatId}`) && !isForOtherAccount(data),
    );
    if (shown.length > 0) await removeDeliveredNativePushes(shown);
  } catch {
    // The user can wipe them away.
  }
}
