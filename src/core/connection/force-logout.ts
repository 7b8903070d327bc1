import { clearAuthToken } from '../account/auth-token';
import { emitAppEvent } from '../events';
import { doubtOwner } from './connection-owner';
import { resetSocket } from './socket';
import { runAccountResetHandlers, runSignOutHandlers } from '../session';
import { isAccountSwitchInProgress } from '../account/stored-accounts';
import { useAuthStore } from '../stores/auth-store';
import { useChatStore } from '../stores/chat-store';
import { useRealtimeStore } from '../stores/realtime-store';

/** Reasons that may come from a late request of the previous account. */
const REFUSED_REQUEST = /^(?:http|fetch|socket_auth_error)/;

let running: Promise<void> | null = null;

/**
 * Ends the session on this device because the service no longer accepts it. Never fails. Calls at the same time wait
 * for the same end.
 */
export async function forceLogout(reason = 'session_ended'): Promise<void> {
  if (!running && isAccountSwitchInProgress() && REFUSED_REQUEST.test(reason)) return;
  running ??= endSession(reason).finally(() => {
    running = null;
  });
  await running;
}

async function endSession(reason: string): Promise<void> {
  // The sign-out handlers start first, but the user's data leave the screen and the store without waiting for them.
  const stopped = runSignOutHandlers('sign-out');
  const cleared = clearAuthToken().catch((error: unknown) => {
    console.warn('[session] a token may be left on this device', error);
  });
  for (const step of endSessionSteps(reason)) attempt(step);
  await Promise.all([stopped, cleared, runAccountResetHandlers()]);
}

/** The steps are independent: if one fails, the others must still remove the user's data from the screen. */
const endSessionSteps = (reason: string): (() => void)[] => [
  resetSocket,
  doubtOwner,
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
