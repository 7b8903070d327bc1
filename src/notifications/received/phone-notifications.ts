/** Follows the notifications of the phone, which can be for any of its accounts. */

import { isAndroidApp } from '../../platform/app-kind';
import { onLocalNotificationTap } from '../../platform/phone/local-notifications';
import { listenToNativePush, type PushListeners } from '../../platform/phone/push';
import { receiveNativePush } from './native-push-received';
import { handleLocalNotificationTap, handleNativePushTap } from './native-push-taps';

/** Does not depend on whether the account in use wants pushes. Returns the function that stops this. */
export const watchPhoneNotifications = (): (() => void) =>
  watch({
    onReceived: ({ title, body, data }) => void receiveNativePush({ data, notification: { title, body } }),
    onTapped: handleNativePushTap,
  });

/** The same while nobody is signed in: the phone may still remember another account. */
export const watchNotificationTaps = (): (() => void) => watch({ onTapped: handleNativePushTap });

function watch(listeners: PushListeners): () => void {
  // Reminders also appear where the phone gets no pushes.
  const stopTaps = onLocalNotificationTap(handleLocalNotificationTap);
  const pushes = isAndroidApp() ? listenToNativePush(listeners) : undefined;
  return () => {
    stopTaps();
    void pushes?.then((stop) => stop());
  };
}
