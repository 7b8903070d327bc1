/** Loads what was missed: after the start, when the page returns to the front, and when the connection returns. */

import { useEffect, useRef } from 'react';
import { runWhenIdle } from '../../platform/browser/idle';
import { requestPersistentStorage } from '../../platform/browser/local-storage';
import { syncTokenFromCookie } from '../account/auth-token';
import { isAppOnline, isBrowserOnline } from '../api/online';
import { emitAppEvent, onAppEvent } from '../events';
import { isRecent } from '../is-recent';
import { isPageForeground } from '../connection/foreground';
import { connectSocket, isSocketConnected } from '../connection/socket';

type SyncReason = 'startup' | 'visible' | 'focus' | 'resume' | 'online';

type BackgroundSyncHandler = (reason: SyncReason) => void | Promise<void>;

interface BackgroundSyncOptions {
  enabled: boolean;
  activeChatId: string | null;
  refreshChats: () => Promise<void>;
}

const RETURN_PAUSE_MS = 12_000;
const WITHOUT_SOCKET_EVERY_MS = 60_000;

const syncHandlers = new Set<BackgroundSyncHandler>();

/** Called in every run, after the chat list is loaded. The open chat is updated after all handlers. */
export function onBackgroundSync(handler: BackgroundSyncHandler): () => void {
  syncHandlers.add(handler);
  return () => void syncHandlers.delete(handler);
}

export function useBackgroundSync(options: BackgroundSyncOptions): void {
  const latest = useRef(options);
  useEffect(() => {
    latest.current = options;
  });
  const { enabled } = options;
  useEffect(() => (enabled ? startBackgroundSync(() => latest.current) : undefined), [enabled]);
}

export function startBackgroundSync(readOptions: () => BackgroundSyncOptions): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;
  let isOver = false;
  /** The reason to run again after the current run. */
  let nextReason: SyncReason | undefined;
  let lastRunAt = -Infinity;

  const run = async (reason: SyncReason) => {
    const isReturn = reason === 'focus' || reason === 'visible';
    if (isReturn && isRecent(lastRunAt, RETURN_PAUSE_MS)) return;
    if (isRunning) {
      nextReason = reason;
      return;
    }
    if (!isBrowserOnline() || (reason !== 'startup' && !isPageForeground())) return;
    lastRunAt = Date.now();
    isRunning = true;
    try {
      await catchUp(reason, readOptions);
    } finally {
      isRunning = false;
      const next = nextReason;
      nextReason = undefined;
      if (next && !isOver) void run(next);
    }
  };

  /** Several triggers in a short time cause one run. */
  const schedule = (reason: SyncReason, delayMs: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => void run(reason), delayMs);
  };
  const handleFocus = () => schedule('focus', 1000);
  const handleOnline = () => schedule('online', 300);
  const handleVisibility = () => {
    if (document.visibilityState === 'visible') schedule('visible', 700);
  };

  runWhenIdle(() => void requestPersistentStorage(), 2500, 120);
  window.addEventListener('focus', handleFocus);
  window.addEventListener('online', handleOnline);
  document.addEventListener('visibilitychange', handleVisibility);
  const stopListening = [
    onAppEvent('chat-app-online', handleOnline),
    onAppEvent('chat-app-resume', () => schedule('resume', 500)),
  ];
  schedule('startup', 1200);
  // Some networks block only the socket. Then no event tells what others write.
  const interval = setInterval(() => {
    if (!isSocketConnected() && isAppOnline()) void run('visible');
  }, WITHOUT_SOCKET_EVERY_MS);

  return () => {
    isOver = true;
    clearTimeout(timer);
    clearInterval(interval);
    window.removeEventListener('focus', handleFocus);
    window.removeEventListener('online', handleOnline);
    document.removeEventListener('visibilitychange', handleVisibility);
    for (const stop of stopListening) stop();
  };
}

async function catchUp(reason: SyncReason, readOptions: () => BackgroundSyncOptions): Promise<void> {
  syncTokenFromCookie();
  if (!isSocketConnected()) connectSocket();
  // Each step runs even if the one before it has failed.
  await Promise.allSettled([readOptions().refreshChats()]);
  await Promise.allSettled([...syncHandlers].map(async (handler) => handler(reason)));
  emitAppEvent('chat-background-sync', { reason, activeChatId: readOptions().activeChatId });
}
