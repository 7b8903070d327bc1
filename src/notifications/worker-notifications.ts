/** Closes notifications that the push worker has shown. */

import { getRememberedUserId } from '../core/stores/signed-in-user';
import { toNumber } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';
import { bareAlertId, type PushData, pushedAlertId, pushText } from './push-content/push-data';
import { isForOtherAccount } from './push-audience';

/** Closes the notifications of a chat whose messages `fits` accepts. */
export const closeWorkerNotifications = (chatId: string, fits: (messageId: number) => boolean): Promise<void> =>
  closeWhere(
    (data) =>
      pushText(data, 'chatId') === chatId && !isForOtherAccount(data) && fits(toNumber(pushText(data, 'messageId'))),
  );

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

async function closeWhere(fits: (data: PushData) => boolean): Promise<void> {
  if (isNativeApp()) return;
  try {
    const registration = await navigator.serviceWorker?.getRegistration();
    for (const notification of (await registration?.getNotifications()) ?? []) {
      if (fits(notification.data ?? {})) notification.close();
    }
  } catch {
    // Without a worker there are no notifications to close.
  }
}
