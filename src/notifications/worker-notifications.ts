/** Closes and corrects notifications that the push worker has shown. */

import { getRememberedUserId } from '../core/stores/signed-in-user';
import { toNumber } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';
import { bareAlertId, type PushData, pushedAlertId, pushText, shownPushText } from './push-content/push-data';
import { isForOtherAccount } from './push-audience';

const isAbout = (data: PushData, chatId: string, fits: (messageId: number) => boolean): boolean =>
  pushText(data, 'chatId') === chatId && !isForOtherAccount(data) && fits(toNumber(pushText(data, 'messageId')));

/** Closes the notifications of a chat whose messages `fits` accepts. */
export const closeWorkerNotifications = (chatId: string, fits: (messageId: number) => boolean): Promise<void> =>
  closeWhere((data) => isAbout(data, chatId, fits));

/** Shows the new words of an edited message, without another sound. One with buttons stays as it is. */
export const correctWorkerNotification = (chatId: string, messageId: number, newBody: string): Promise<void> =>
  forShown(async ({ title, body, icon, tag, data }, registration) => {
    const isOutdated = isAbout(data ?? {}, chatId, (id) => id === messageId) && !data.interactiveNotification;
    const corrected = shownPushText(data ?? {}, newBody);
    if (!isOutdated || body === corrected) return;
    await registration.showNotification(title, { body: corrected, icon, badge: icon, tag, data, silent: true });
  });

/** Closes the notification of an emergency alert. */
export const closeAlertNotification = (id: string): Promise<void> =>
  closeWhere((data) => pushedAlertId(data) === bareAlertId(id));

/** Closes the notification of a call that no longer rings on this device. */
export const closeCallNotification = (callId: string): Promise<void> => closeWhere((data) => data.callId === callId);

/** Closes the notifications of somebody who has left this browser. The next user may already have some of their own. */
export function closeNotificationsOf(leftUserId: string): Promise<void> {
  const presentId = getRememberedUserId() ?? leftUserId;
  return closeWhere((data) => (pushText(data, 'recipientId') || presentId) === leftUserId);
}

const closeWhere = (fits: (data: PushData) => boolean): Promise<void> =>
  forShown((notification) => {
    if (fits(notification.data ?? {})) notification.close();
  });

async function forShown(
  act: (notification: Notification, registration: ServiceWorkerRegistration) => void | Promise<void>,
): Promise<void> {
  if (isNativeApp()) return;
  try {
    const registration = await navigator.serviceWorker?.getRegistration();
    for (const notification of (await registration?.getNotifications()) ?? []) {
      if (registration) await act(notification, registration);
    }
  } catch {
    // Without a worker there are no notifications.
  }
}
