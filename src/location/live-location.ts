/** The sender's side of a position that moves. */

import { getSignedInUserId } from '../core/stores/signed-in-user';
import { bytesToBase64 } from '../core/text/base64';
import { isAndroidApp } from '../platform/app-kind';
import {
  prepareNativeLiveLocationAccess,
  refreshNativeLiveLocationService,
  resumeNativeLiveLocationService,
  startNativeLiveLocationService,
  stopNativeLiveLocationService,
} from '../platform/geolocation';
import { requestPermission } from '../platform/permissions';
import { postLiveLocationStop } from './live-location-api';
import { endAllLoops, endLoop, isLoopRunning, runShareLoop, sendLiveLocationFix } from './share-loop';
import {
  findShare,
  forgetAllShares,
  forgetShare,
  hasExpired,
  keepShare,
  type LiveLocationShare,
  readShares,
  type ShareName,
} from './stored-shares';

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

/**
 * Sends this device's position for a share that the service knows; on Android its background service does, elsewhere
 * this page. Resolves with what stops it.
 */
export async function startLiveLocation(
  chatId: string,
  shareId: string,
  expiresAt: string,
  refreshToken?: string,
): Promise<() => void> {
  const ownerId = getSignedInUserId();
  if (!ownerId || hasExpired({ expiresAt })) return () => {};
  const share: LiveLocationShare = { chatId, shareId, expiresAt, refreshToken, ownerId };
  if (!isAndroidApp()) return runShareLoop(share);

  if (!refreshToken) throw new Error('Для фоновой геолокации нужно заново отправить карточку.');
  // Listed first, so that a sign-out meanwhile ends it too.
  keepShare(share);
  try {
    await startNativeLiveLocationService({ chatId, shareId, expiresAt, refreshToken, ownerId });
  } catch (error) {
    forgetShare(share);
    throw error;
  }
  return () => {
    stopLiveLocation(chatId, shareId).catch(() => {
      // The service ends the share when its time is over.
    });
  };
}

/** Starts the share whose card has just reached the service; without a device that moves it, the card says so at once. */
export async function startWaitingLiveLocation(chatId: string, shareId: string): Promise<void> {
  const share = readShares().find((known) => known.shareId === shareId);
  try {
    if (!share) throw new Error('The share was given up before its card was sent');
    await startLiveLocation(chatId, shareId, share.expiresAt, share.refreshToken);
  } catch (error) {
    await stopLiveLocation(chatId, shareId).catch(() => {
      // What brought us here is worth telling, not this.
    });
    throw error;
  }
}

/** Ends a share on this device and for everybody who sees it. This device is silent even where the service is not reached. */
export async function stopLiveLocation(chatId: string, shareId: string): Promise<void> {
  const stops = [endHere({ chatId, shareId }), postLiveLocationStop({ chatId, shareId })];
  const failure = (await Promise.allSettled(stops)).find(({ status }) => status === 'rejected');
  if (failure?.status === 'rejected') throw failure.reason;
}

/** The service has ended a share, by the user's word on another device or because its time is over. */
export async function noteEndedLiveLocation(chatId: string, shareId: string): Promise<void> {
  const name = { chatId, shareId };
  if (isLoopRunning(name) || findShare(name)) await endHere(name);
}

async function endHere(name: ShareName): Promise<void> {
  endLoop(name);
  forgetShare(name);
  await stopNativeLiveLocationService(name.chatId, name.shareId);
}

/** Ends everything that a user shares from this device. Never fails. */
export async function stopAllLiveLocations(ownerId = getSignedInUserId()): Promise<void> {
  const shares = readShares(ownerId).filter(({ isWaiting }) => !isWaiting);
  endAllLoops();
  forgetAllShares();
  // With a session that it has ended, the service ends its shares too.
  const known = ownerId === getSignedInUserId() ? shares : [];
  await Promise.allSettled([stopNativeLiveLocationService(), ...known.map(postLiveLocationStop)]);
}

/** Goes on with what was shared before the page closed. Never fails. */
export async function resumeLiveLocations(): Promise<void> {
  const ownerId = getSignedInUserId();
  if (!ownerId) return;
  if (isAndroidApp()) {
    await resumeNativeLiveLocationService(ownerId).catch(() => {
      // The next start of the app asks it again.
    });
    return;
  }
  for (const share of readShares()) {
    if (!share.isWaiting && !isLoopRunning(share)) runShareLoop(share);
  }
}

/** Sends a fresh position of an own share at once; fails with what to tell the user. */
export async function refreshLiveLocation(chatId: string, shareId: string): Promise<void> {
  if (isAndroidApp()) {
    const { registered } = await refreshNativeLiveLocationService(getSignedInUserId() ?? '', chatId, shareId);
    if (registered) return;
    throw new Error('Передача не запущена на этом устройстве. Отправьте онлайн-геопозицию заново.');
  }
  const share = findShare({ chatId, shareId });
  if (!share) {
    throw new Error('Передача не запущена на этом устройстве. Обновите геопозицию с устройства отправителя.');
  }
  await sendLiveLocationFix(share);
}

/** Somebody who sees the share wants a fresh position; only the device that runs it has one to give. */
export async function refreshLiveLocationFromRemoteRequest(chatId: string, shareId: string): Promise<void> {
  if (isAndroidApp()) await refreshNativeLiveLocationService(getSignedInUserId() ?? '', chatId, shareId);
  else if (findShare({ chatId, shareId })) await refreshLiveLocation(chatId, shareId);
}
