import { clearAuthToken } from '../account/auth-token';
import { emitAppEvent } from '../events';
import { resetSocket } from './socket';
import { runAccountResetHandlers, runSignOutHandlers } from '../session';
import { isAccountSwitchInProgress } from '../account/stored-accounts';
import { useAuthStore } from '../stores/auth-store';
import { useChatStore } from '../stores/chat-store';
import { useRealtimeStore } from '../stores/realtime-store';

/** Reasons that a request of the account just left may still give. */
const REFUSED_REQUEST = /^(?:http|fetch|socket_auth_error)/;

let running: Promise<void> | null = null;

/**
 * Ends the session on this device because the service no longer accepts it. Never fails, and runs once at a time,
 * however many refused requests ask for it: all of them wait for the same end.
 */
export async function forceLogout(reason = 'session_ended'): Promise<void> {
  if (!running && isAccountSwitchInProgress() && REFUSED_REQUEST.test(reason)) return;
  running ??= endSession(reason).finally(() => {
    running = null;
  });
  await running;
}

async function endSession(reason: string): Promise<void> {
  // Whoever has something to stop begins first, but nothing of the user stays on screen or in the store meanwhile.
  const stopped = runSignOutHandlers('sign-out');
  const cleared = clearAuthToken().catch((error: unknown) => {
    console.warn('[session] a token may be left on this device', error);
  });
  for (const step of endSessionSteps(reason)) attempt(step);
  await Promise.all([stopped, cleared, runAccountResetHandlers()]);
}

/** No step depends on another: a failing one must not leave the rest of somebody's data on the screen. */
const endSessionSteps = (reason: string): (() => void)[] => [
  resetSocket,
  () => useAuthStore.getState().setUser(null),
  () => useChatStore.getState().setChats([]),
  () => useRealtimeStore.getState().setConnected(false),
  () => sessionStorage.setItem('chat:last-logout-reason', reason),
  () => emitAppEvent('chat-session-ended', { reason }),
];

function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    console.warn('[session] a step of the sign-out failed', error);
  }
}
