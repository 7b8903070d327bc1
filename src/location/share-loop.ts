/** Sends the position of this device for as long as its page runs. */

import { onReturn } from '../core/on-return';
import { useAuthStore } from '../core/stores/auth-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { getCurrentLocation, type LocationFix, watchBrowserLocation } from '../platform/geolocation';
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

/** Others get a new point no more often than this, however fast the device moves. */
const SEND_PAUSE_MS = 150_000;
const FRESH = { maximumAgeMs: 0, timeoutMs: 18_000 };

/** What ends the loop of each share that this page runs. */
const runningLoops = new Map<string, () => void>();

export const isLoopRunning = (name: ShareName): boolean => runningLoops.has(shareKey(name));

/** Ends the loop of a share, where this page has one. */
export const endLoop = (name: ShareName): void => runningLoops.get(shareKey(name))?.();

export const endAllLoops = (): void => [...runningLoops.values()].forEach((end) => end());

/** Sends points until the share ends, also by the service's word; returns what ends it here. */
export function runShareLoop(share: LiveLocationShare): () => void {
  let isEnded = false;
  let isBusy = false;
  let lastSentAt = 0;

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
      lastSentAt = Date.now();
    } catch (error) {
      // Anything else passes: the next point tries again.
      if (isEndOfShare(error)) end();
    } finally {
      isBusy = false;
    }
  };
  const isDue = () => Date.now() - lastSentAt >= SEND_PAUSE_MS;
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

/** Sends one point of a share: the given one, or where the device is now. Nothing goes out for a share that is over. */
export async function sendLiveLocationFix(share: LiveLocationShare, fix?: LocationFix): Promise<void> {
  if (!isOurs(share)) return;
  const point = fix ?? (await getCurrentLocation(FRESH));
  const isShared = isLoopRunning(share) || findShare(share) !== undefined;
  if (isOurs(share) && isShared) await postLiveLocationFix(share, point);
}

const isOurs = (share: LiveLocationShare): boolean => share.ownerId === getSignedInUserId() && !hasExpired(share);
