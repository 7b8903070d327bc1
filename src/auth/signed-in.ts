/** Who may enter the main screen, and what everybody else sees. */

import { errorStatus } from '../core/api/api-errors';
import { getAuthTokenSync } from '../core/account/auth-token';
import type { AccountBlock, User } from '../core/records/user';
import { isNativeApp } from '../platform/app-kind';

/** What `useCurrentUser` tells about the session. */
export interface SessionState {
  data?: { user: User };
  error: unknown;
  accountBlock: AccountBlock | null;
  isAuthChecking: boolean;
}

export type Gate = 'blocked' | 'loading' | 'no-answer' | 'sign-in';

/**
 * Whether somebody is signed in. The remembered user (`useAuthStore`) is let in without an answer of the service: in
 * the phone shell as long as there is a token, in a browser once the service could not be asked.
 */
export function isSignedIn(session: SessionState, remembered: User | null): boolean {
  if (session.accountBlock) return false;
  if (session.data) return true;
  if (!remembered) return false;
  return isNativeApp() ? getAuthTokenSync() !== null : Boolean(session.error) && !isRefusal(session.error);
}

/** The screen for somebody who is not signed in. */
export function gateOf({ accountBlock, isAuthChecking, error }: SessionState): Gate {
  if (accountBlock) return 'blocked';
  if (isAuthChecking || (getAuthTokenSync() !== null && !error)) return 'loading';
  // They may well be signed in.
  return error && !isRefusal(error) ? 'no-answer' : 'sign-in';
}

const isRefusal = (error: unknown) => [401, 403, 423].includes(errorStatus(error) ?? 0);
