/** The sender's side of a position that moves. */

import { bytesToBase64 } from '../core/text/base64';
import { isAndroidApp } from '../platform/app-kind';
import { prepareNativeLiveLocationAccess } from '../platform/geolocation';
import { requestPermission } from '../platform/permissions';

/** What lets this device send positions of a share without a session. */
export function createLiveLocationRefreshToken(): string {
  const base64 = bytesToBase64(crypto.getRandomValues(new Uint8Array(32)));
  return base64.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** Asks for what Android wants before it measures in the background; fails with what to tell the user. */
export async function prepareLiveLocation(): Promise<void> {
  if (!isAndroidApp()) return;
  if ((await requestPermission('notifications')) !== 'granted') {
    throw new Error('Разрешите уведомления для управления фоновой геопозицией');
  }
  await prepareNativeLiveLocationAccess();
}
