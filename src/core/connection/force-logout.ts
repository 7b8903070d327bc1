/** Ends the session of this device. The page of its user ends with it. */

import { storeTabValue } from '../../platform/browser/local-storage';
import { holdPage } from '../../platform/browser/page-hold';
import { clearAuthToken } from '../account/auth-token';
import { isAccountSwitchInProgress } from '../account/stored-accounts';
import { emitAppEvent } from '../events';
import { usePageEnd } from '../page-end';
import { runSignOutHandlers, undoSignOutHandlers } from '../session';
import { getSignedInUserId } from '../stores/signed-in-user';
import { forgetLastUser, leavePage } from './leave-page';

/** Reasons that may come from a late request of the previous account. */
const REFUSED_REQUEST = /^(?:http|fetch|socket_auth_error)/;

/** What follows the end of the session: usually the next page of the app. */
let goOn: () => Promise<unknown> = leavePage;
let running: Promise<void> | null = null;

/**
 * Called when the service no longer accepts the session. Never fails. Calls at the same time wait for the same end. In
 * the page of a signed-in user, this never resolves.
 */
export async function forceLogout(reason = 'session_ended'): Promise<void> {
  if (!running && isAccountSwitchInProgress() && REFUSED_REQUEST.test(reason)) return;
  running ??= endSession(reason).finally(() => {
    running = null;
  });
  await running;
}

async function endSession(reason: string): Promise<void> {
  const hasUser = getSignedInUserId() !== null;
  // The user's data leave the screen without waiting for anything.
  if (hasUser) usePageEnd.setState({ isCovered: true });
  storeTabValue('chat:last-logout-reason', reason);
  emitAppEvent('chat-session-ended', { reason });
  const cleared = clearAuthToken().catch((error: unknown) => {
    console.warn('[session] a token may be left on this device', error);
  });
  await Promise.all([hasUser && runSignOutHandlers('sign-out'), cleared]);
  await (hasUser ? goOn() : forgetLastUser());
}

interface SignOut {
  reason: string;
  /** Ends the session at the service. If this fails, the user stays. */
  end: () => Promise<unknown>;
  /** Goes to another place than the next page of the app. */
  goOn?: () => Promise<unknown>;
}

/** Signs out at the user's request. Everything that needs the session is finished before. */
export async function leaveSession({ reason, end, goOn: next = leavePage }: SignOut): Promise<void> {
  // The service may tell of the end before it answers the request.
  goOn = next;
  // Whoever closes the page before the service has answered would still be signed in.
  void holdPage(true, 'sign-out');
  try {
    await runSignOutHandlers('sign-out');
    await end();
  } catch (error) {
    // The answer was lost, but the session has ended, and the page with it.
    if (usePageEnd.getState().isCovered) return new Promise(() => {});
    goOn = leavePage;
    void holdPage(false, 'sign-out');
    undoSignOutHandlers();
    throw error;
  }
  await forceLogout(reason);
}
