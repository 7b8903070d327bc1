/** Decides who may enter the main screen, and which screen the others see. */

import { errorStatus } from '../core/api/api-errors';
import { getAuthTokenSync } from '../core/account/auth-token';
import type { AccountBlock, User } from '../core/records/user';
import { isNativeApp } from '../platform/app-kind';

/** The state of the session, as `useCurrentUser` returns it. */
export interface SessionState {
  data?: { user: User };
  error: unknown;
  accountBlock: AccountBlock | null;
  isAuthChecking: boolean;
}

type Gate = 'blocked' | 'loading' | 'no-answer' | 'sign-in';

/**
 * Whether a user is signed in. The remembered user (`useAuthStore`) may enter without an answer of the service. In the
 * phone shell, this needs a token; in a browser, the request must have failed without a refusal.
 */
export function isSignedIn(session: SessionState, remembered: User | null): boolean {
  if (session.accountBlock) return false;
  if (session.data) return true;
  if (!remembered) return false;
  return isNativeApp() ? getAuthTokenSync() !== null : Boolean(session.error) && !isRefusal(session.error);
}

/** The screen to show while nobody is signed in. */
export function gateOf({ accountBlock, isAuthChecking, error }: SessionState): Gate {
  if (accountBlock) return 'blocked';
  if (isAuthChecking || (getAuthTokenSync() !== null && !error)) return 'loading';
  // Without an answer, the user may still be signed in.
  return error && !isRefusal(error) ? 'no-answer' : 'sign-in';
}

const isRefusal = (error: unknown) => [401, 403, 423].includes(errorStatus(error) ?? 0);
