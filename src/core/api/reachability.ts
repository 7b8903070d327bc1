/** Finds out whether the service can be reached. The chat list and the chats show online marks only then. */

import { useSyncExternalStore } from 'react';
import { DIRECT_API } from '../../config';
import { runWhenIdle } from '../../platform/browser/idle';
import { isNetworkConnected, onNetworkChange } from '../../platform/browser/network';
import { onAppEvent } from '../events';
import { isRecent } from '../is-recent';
import { useRealtimeStore } from '../stores/realtime-store';
import type { HttpReply } from './api-errors';
import { isAppOnline, isBrowserOnline, setAppOnline } from './online';
import { isFromGateway, OVERLOADED } from './reply-body';
import { startTimeLimit } from './time-limit';

const PROBE_LIMIT_MS = 5000;
const PROBE_VALID_MS = 30_000;
const PROBE_EVERY_MS = 60_000;

let probe: Promise<boolean> | null = null;
let lastProbeAt = 0;

/** Asks whether the service can be reached. Without `force`, an answer of the last 30 s counts. Never fails. */
export function checkServerReachable(force = false): Promise<boolean> {
  if (probe) return probe;
  if (!force && isRecent(lastProbeAt, PROBE_VALID_MS)) return Promise.resolve(isAppOnline());
  probe = probeServer()
    .then(applyServerReachable)
    .finally(() => {
      lastProbeAt = Date.now();
      probe = null;
    });
  return probe;
}

/** Learns from an answer whether the service can be reached. `noteReachable` is called if the service itself has answered. */
export function learnFromReply(reply: HttpReply, noteReachable: () => unknown): void {
  if (isFromGateway(reply)) void checkServerReachable(true);
  else if (reply.status !== OVERLOADED) noteReachable();
}

/** Whether the app is online, kept up to date, and a function that checks it now. */
export function useOnlineStatus(): { online: boolean; check: () => Promise<boolean> } {
  return { online: useSyncExternalStore(watchOnlineStatus, isAppOnline), check: checkNow };
}

const checkNow = () => checkServerReachable(true);

function watchOnlineStatus(onChange: () => void): () => void {
  watchReachability();
  const stops = [onAppEvent('chat-app-online', onChange), onAppEvent('chat-app-offline', onChange)];
  return () => {
    for (const stop of stops) stop();
  };
}

async function probeServer(): Promise<boolean> {
  const mayBeReached = isBrowserOnline() && (await isNetworkConnected());
  const isReached = mayBeReached && (await isServiceWell());
  // A socket that has just lost its network still looks connected. Then the browser is right.
  useRealtimeStore.setState({ hasNetwork: isReached || (mayBeReached && navigator.onLine !== false) });
  return isReached;
}

async function isServiceWell(): Promise<boolean> {
  const limit = startTimeLimit(null, PROBE_LIMIT_MS);
  try {
    const { ok, headers } = await fetch(`${DIRECT_API}/health`, { cache: 'no-store', signal: limit.signal });
    // A Wi-Fi that wants a sign-in answers everything with its own page.
    return ok && !headers.get('content-type')?.includes('html');
  } catch {
    return false;
  } finally {
    limit.clear();
  }
}

/** Notes the outcome of a contact with the service. */
export function applyServerReachable(isReachable: boolean): boolean {
  useRealtimeStore.getState().setServerReachable(isReachable);
  setAppOnline(isReachable);
  return isReachable;
}

let isWatching = false;

/** Starts with the first screen that needs it, and runs until the page closes. */
function watchReachability(): void {
  if (isWatching) return;
  isWatching = true;
  const checkWhenVisible = (force: boolean) => {
    if (document.visibilityState === 'visible') void checkServerReachable(force);
  };
  onNetworkChange((hasNetwork) => {
    useRealtimeStore.setState({ hasNetwork });
    if (hasNetwork) void checkNow();
    else applyServerReachable(false);
  });
  window.addEventListener('focus', () => checkWhenVisible(true));
  document.addEventListener('visibilitychange', () => checkWhenVisible(true));
  setInterval(() => checkWhenVisible(false), PROBE_EVERY_MS);
  runWhenIdle(() => void checkNow());
}
