/**
 * Who may enter the main screen. Only answers decide this. While a question is under way or fails, whoever is in stays
 * in: an outage of the service must not take anybody's chats away.
 */

import { create } from 'zustand';
import { accountBlockFromError, errorStatus } from '../core/api/api-errors';
import type { AccountBlock } from '../core/records/user';
import { rememberedUser, useAuthStore } from '../core/stores/auth-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';

/** What stands before the main screen. */
export type Gate = 'loading' | 'no-answer' | 'sign-in' | 'blocked';

interface SessionState {
  /** Null when the user is in. */
  gate: Gate | null;
  /** The reason of the gate "blocked". */
  accountBlock: AccountBlock | null;
  /**
   * Set while the user of this page may have signed out in another tab. The page is covered until the service has said
   * who is there, and nothing that was begun on it is lost.
   */
  doubt: 'asking' | 'no-answer' | null;
}

export const useSessionState = create<SessionState>()(() => ({ gate: 'loading', accountBlock: null, doubt: null }));

/** Lets in the user of this page, by default the one whom the device remembers. */
export function letUserIn(): void {
  const known = rememberedUser();
  if (known && getSignedInUserId() === null) useAuthStore.getState().setUser(known);
  useSessionState.setState({ gate: null, accountBlock: null, doubt: null });
}

/** Takes in that the service has not confirmed the user. */
export function noteSignInFailure(error: unknown, user: KnownUser): void {
  const accountBlock = accountBlockFromError(error);
  const gate = accountBlock ? 'blocked' : gateAfter(errorStatus(error), user);
  if (gate === null) letUserIn();
  else if (gate === 'no-answer' && useSessionState.getState().doubt) useSessionState.setState({ doubt: gate });
  else useSessionState.setState({ gate, accountBlock, doubt: null });
}

interface KnownUser {
  /** Whether this device remembers them. */
  isKnown: boolean;
  /** Whether they are in already, or the phone has their token. */
  isSure: boolean;
}

/**
 * The gate after a failed question. Without an answer, a user whom this device knows may go on. 403 may come from a
 * firewall or from a hotel's proxy, so it puts nobody out.
 */
export function gateAfter(status: number | undefined, { isKnown, isSure }: KnownUser) {
  if (status === 401 || status === 423 || (status === 403 && !(isKnown && isSure))) return 'sign-in';
  return isKnown ? null : 'no-answer';
}
