/** Sends the position of this device while the page is open. */

import { isRecent } from '../core/is-recent';
import { onReturn } from '../core/on-return';
import { useAuthStore } from '../core/stores/auth-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { getCurrentLocation, type LocationFix, watchBrowserLocation } from '../platform/browser/geolocation';
import { isEndOfShare, postLiveLocationFix } from './live-location-api';
import {
  findShare,
  forgetShare,
  hasExpired,
  keepShare,
  type LiveLocationShare,
  shareKey,
  type ShareName,
} from './stored-shares';

/** The shortest time between two points, even when the device moves fast. */
const SEND_PAUSE_MS = 150_000;
/** After a failure. A moving device has a new point every second, which would be too much for a service in trouble. */
const RETRY_PAUSE_MS = 10_000;
const FRESH = { maximumAgeMs: 0, timeoutMs: 18_000 };

/** The running loops. Each value is a function that ends the loop. */
const runningLoops = new Map<string, () => void>();

export const isLoopRunning = (name: ShareName): boolean => runningLoops.has(shareKey(name));

/** Ends the loop of a live position, if this page runs it. */
export const endLoop = (name: ShareName): void => runningLoops.get(shareKey(name))?.();

export const endAllLoops = (): void => [...runningLoops.values()].forEach((end) => end());

/**
 * Sends points until the live position ends. The service can end it too. `tellOfStart` is called once the service has
 * taken the first one. Returns a function that ends the loop.
 */
export function runShareLoop(share: LiveLocationShare, tellOfStart?: () => void): () => void {
  let isStarted = false;
  let isEnded = false;
  let isBusy = false;
  let lastTriedAt = 0;
  let pauseMs = SEND_PAUSE_MS;

  const end = () => {
    if (isEnded) return;
    isEnded = true;
    clearInterval(timer);
    endWatch();
    for (const stop of stopListening) stop();
    runningLoops.delete(shareKey(share));
    forgetShare(share);
  };
  const send = async (fix?: LocationFix) => {
    if (isEnded || isBusy) return;
    if (!isOurs(share)) return end();
    isBusy = true;
    try {
      await sendLiveLocationFix(share, fix);
      pauseMs = SEND_PAUSE_MS;
      if (!isStarted && !isEnded) tellOfStart?.();
      isStarted = true;
    } catch (error) {
      if (isEndOfShare(error)) end();
      pauseMs = RETRY_PAUSE_MS;
    } finally {
      lastTriedAt = Date.now();
      isBusy = false;
    }
  };
  const isDue = () => !isRecent(lastTriedAt, pauseMs);
  const catchUp = () => {
    if (!isOurs(share)) end();
    else if (isDue()) void send();
  };

  endLoop(share);
  keepShare(share);
  runningLoops.set(shareKey(share), end);
  const timer = setInterval(catchUp, SEND_PAUSE_MS);
  const stopListening = [
    onReturn(catchUp),
    useAuthStore.subscribe(() => {
      if (!isOurs(share)) end();
    }),
  ];
  const endWatch = watchBrowserLocation((fix) => {
    if (isDue()) void send(fix);
  });
  void send();
  return end;
}

/**
 * Sends one point: the given one, or the device's present position. Nothing is sent when the live position has ended.
 */
export async function sendLiveLocationFix(share: LiveLocationShare, fix?: LocationFix): Promise<void> {
  if (!isOurs(share)) return;
  const point = fix ?? (await getCurrentLocation(FRESH));
  const isShared = isLoopRunning(share) || findShare(share) !== undefined;
  if (isOurs(share) && isShared) await postLiveLocationFix(share, point);
}

const isOurs = (share: LiveLocationShare): boolean => share.ownerId === getSignedInUserId() && !hasExpired(share);
