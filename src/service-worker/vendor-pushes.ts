import { initializeApp } from '@firebase/app';
import { getMessaging, onBackgroundMessage } from '@firebase/messaging/sw';
import { PUSH_PROJECT } from '../config';
import { deliverChatNotification } from './show-notification';

/** Takes the pushes that come through the vendor's own client. Without it standard ones still arrive. */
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
