/** Takes back what the push worker shows. */

import { toNumber } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';
import { pushText } from './push-data';
import { isForOtherAccount } from './received-push';

/** Closes the notifications of a chat's messages that fit. */
export async function closeWorkerNotifications(chatId: string, fits: (messageId: number) => boolean): Promise<void> {
  if (isNativeApp()) return;
  try {
    const registration = await navigator.serviceWorker?.getRegistration();
    for (const notification of (await registration?.getNotifications()) ?? []) {
      const data = notification.data ?? {};
      const isOfChat = pushText(data, 'chatId') === chatId && !isForOtherAccount(data);
      if (isOfChat && fits(toNumber(pushText(data, 'messageId')))) notification.close();
    }
  } catch {
    // Without a worker there are none.
  }
}
