/** Shares this device's live position. */

import { emitAppEvent } from '../core/events';
import { findChat } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { bytesToBase64 } from '../platform/browser/base64';
import { isAndroidApp } from '../platform/app-kind';
import {
  prepareNativeLiveLocationAccess,
  refreshNativeLiveLocationService,
  resumeNativeLiveLocationService,
  startNativeLiveLocationService,
  stopNativeLiveLocationService,
} from '../platform/browser/geolocation';
import { requestPermission } from '../platform/browser/permissions';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { getLiveLocation, postLiveLocationStop } from './live-location-api';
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

/** A token that lets this device send points of a live position without a session. */
export function createLiveLocationRefreshToken(): string {
  const base64 = bytesToBase64(crypto.getRandomValues(new Uint8Array(32)));
  return base64.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** Asks for the permissions that Android needs for positions in the background. Fails with a message for the user. */
export async function prepareLiveLocation(): Promise<void> {
  if (!isAndroidApp()) return;
  if ((await requestPermission('notifications')) !== 'granted') {
    throw new Error('Разрешите уведомления для управления фоновой геопозицией');
  }
  await prepareNativeLiveLocationAccess();
}

/**
 * Starts to send this device's position. The service must already know the live position. On Android a background
 * service sends it, elsewhere this page does. Resolves with a function that stops it.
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
  // Stored first, so that a sign-out during the start ends this live position too.
  keepShare(share);
  try {
    await startNativeLiveLocationService({ chatId, shareId, expiresAt, refreshToken, ownerId });
  } catch (error) {
    forgetShare(share);
    throw error;
  }
  return () => {
    stopLiveLocation(chatId, shareId).catch(() => {
      // The service ends the live position when its time is over.
    });
  };
}

/** Starts a live position after its card has reached the service. If this fails, the card is ended at once. */
export async function startWaitingLiveLocation(chatId: string, shareId: string): Promise<void> {
  const share = readShares().find((known) => known.shareId === shareId);
  try {
    if (!share) throw new Error('The share was given up before its card was sent');
    await startLiveLocation(chatId, shareId, share.expiresAt, share.refreshToken);
  } catch (error) {
    await stopLiveLocation(chatId, shareId).catch(() => {
      // The first error is the one to report.
    });
    throw error;
  }
}

/** Ends a live position on this device and for everybody. This device stops even when the service cannot be reached. */
export async function stopLiveLocation(chatId: string, shareId: string): Promise<void> {
  const stops = [endHere({ chatId, shareId }), postLiveLocationStop({ chatId, shareId })];
  const failure = (await Promise.allSettled(stops)).find(({ status }) => status === 'rejected');
  void tellOfOtherShares(chatId);
  if (failure?.status === 'rejected') throw failure.reason;
}

/**
 * Called when the service has ended a live position. The user may have stopped it on another device, or its time is
 * over.
 */
export async function noteEndedLiveLocation(chatId: string, shareId: string): Promise<void> {
  const name = { chatId, shareId };
  if (isLoopRunning(name) || findShare(name)) await endHere(name);
}

async function endHere(name: ShareName): Promise<void> {
  endLoop(name);
  forgetShare(name);
  await stopNativeLiveLocationService(name.chatId, name.shareId);
}

/**
 * Ends all live positions that a user shares from this device. Never fails. If the user stays after all, the returned function
 * continues those that the service has not ended.
 */
export async function stopAllLiveLocations(ownerId = getSignedInUserId()): Promise<() => void> {
  const shares = readShares(ownerId);
  endAllLoops();
  forgetAllShares();
  // If the session has already ended, the service ends its live positions itself.
  const known = ownerId === getSignedInUserId() ? shares.filter(({ isWaiting }) => !isWaiting) : [];
  const [, ...stops] = await Promise.allSettled([stopNativeLiveLocationService(), ...known.map(postLiveLocationStop)]);
  const ended = known.filter((_share, index) => stops[index]?.status === 'fulfilled');
  return () => goOnWith(shares, ended);
}

function goOnWith(shares: readonly LiveLocationShare[], ended: readonly LiveLocationShare[]): void {
  for (const share of shares.filter((one) => !ended.includes(one))) {
    const { chatId, shareId, expiresAt, refreshToken, isWaiting } = share;
    if (isWaiting) keepShare(share);
    // Where this fails, the card shows that no new points come.
    else startLiveLocation(chatId, shareId, expiresAt, refreshToken).catch(() => {});
  }
  if (ended.length === 0) return;
  const body = 'Чтобы продолжить, отправьте онлайн-геопозицию заново.';
  showInAppToast({ title: 'Передача геопозиции завершена', body });
}

/** Continues the live positions from before the page was closed. Never fails. */
export async function resumeLiveLocations(): Promise<void> {
  const ownerId = getSignedInUserId();
  if (!ownerId) return;
  if (isAndroidApp()) {
    await resumeNativeLiveLocationService(ownerId).catch(() => {
      // The next start of the app tries again.
    });
    return;
  }
  for (const share of readShares()) {
    if (!share.isWaiting && !isLoopRunning(share)) runShareLoop(share, () => tellOfResumed(share));
  }
}

/** After hours without power, nobody thinks of what the device was sending before. */
function tellOfResumed({ chatId, shareId }: LiveLocationShare): void {
  const title = findChat(chatId)?.name;
  showInAppToast({ id: `live-location-${shareId}`, title, body: 'Передача вашей геопозиции продолжается.', chatId });
}

/** Who ends a live position can have forgotten an earlier one, which the same person still follows. Never fails. */
async function tellOfOtherShares(chatId: string): Promise<void> {
  for (const { shareId } of readShares().filter((share) => share.chatId === chatId && !share.isWaiting)) {
    const state = await getLiveLocation(chatId, shareId).catch(() => null);
    if (!state?.location.live) continue;
    const { messageId } = state;
    showInAppToast({
      id: `live-location-${shareId}`,
      title: findChat(chatId)?.name,
      body: 'Ещё одна передача вашей геопозиции продолжается.',
      onPress: () => emitAppEvent('chat-open-message', { chatId, messageId }),
    });
  }
}

/** Sends a fresh point of the user's own live position at once. Fails with a message for the user. */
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

/** Answers a person who asks for a fresh point. Only the device that shares the position can answer. */
export async function refreshLiveLocationFromRemoteRequest(chatId: string, shareId: string): Promise<void> {
  if (isAndroidApp()) await refreshNativeLiveLocationService(getSignedInUserId() ?? '', chatId, shareId);
  else if (findShare({ chatId, shareId })) await refreshLiveLocation(chatId, shareId);
}
