import { initializeApp } from '@firebase/app';
import { getMessaging, onBackgroundMessage } from '@firebase/messaging/sw';
import { PUSH_PROJECT } from '../config';
import { deliverChatNotification } from './show-notification';

/** Receives pushes through the vendor's own client. Standard pushes also arrive without it. */
export function listenToVendorPushes(): void {
  if (!PUSH_PROJECT.apiKey) return;
  try {
    onBackgroundMessage(getMessaging(initializeApp(PUSH_PROJECT)), ({ data = {}, notification = {} }) =>
      deliverChatNotification({ data, notification }),
    );
  } catch (error) {
    console.warn('[push] the push client did not start', error);
  }
}
