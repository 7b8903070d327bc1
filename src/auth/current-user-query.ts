/** The query for the signed-in user. All callers share the answer, and the page adapts to it. */

import { getAuthTokenSync } from '../core/account/auth-token';
import { listStoredAccounts } from '../core/account/stored-accounts';
import { ME_QUERY_KEY, queryClient } from '../core/api/query-client';
import { awaitOwner, doubtOwner, watchDoubts } from '../core/connection/connection-owner';
import { leavePage } from '../core/connection/leave-page';
import { isRecent } from '../core/is-recent';
import { isPageOver } from '../core/page-end';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { runAccountResetHandlers } from '../core/session';
import { rememberedUser, USER_KEY } from '../core/stores/auth-store';
import { getRememberedUserId, getSignedInUserId } from '../core/stores/signed-in-user';
import { readTabValue, storeTabValue } from '../platform/browser/local-storage';
import { getMe, type Me, SIGNING_IN_KEY } from './auth-api';
import { getLastAccountId, LAST_ACCOUNT_KEY } from './last-account';
import { dropLock } from './lock/lock-store';
import { openNextPage } from './next-page';
import { PAGE_START_KEY } from './page-start';
import { letUserIn, noteSignInFailure, useSessionState } from './session-state';
import { awaitUser } from './take-in-user';

/** If the last answer is younger than this, a new connection needs no further check. */
const JUST_ASKED_MS = 10_000;

export const ME_QUERY = {
  queryKey: ME_QUERY_KEY,
  queryFn: ({ signal }: { signal: AbortSignal }) => loadCurrentUser(signal),
  retry: false,
  // A screen that opens while the service fails must not ask again.
  retryOnMount: false,
  staleTime: 60_000,
  // Without a network, the request must fail at once, because the app then lets the remembered user in.
  networkMode: 'always',
} as const;

/** Asks the service again, even if the last answer is recent, or from before the clock was set back. */
export const askWhoIsSignedIn = (): Promise<Me> => queryClient.fetchQuery({ ...ME_QUERY, staleTime: -Infinity });

/** Asks again after a possible change of the user. Until the answer arrives, no change is sent in the user's name. */
export function confirmCurrentUser(): void {
  doubtOwner();
  askWhoIsSignedIn().catch(() => null); // The next request of the user asks again.
}

/** Whether this page has already asked because somebody has signed in on another one. */
let hasFollowedSignIn = false;

/** Checks whether another user has signed in outside this page. Runs from the first moment of the page. */
export function followOtherPages(): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    // A new page may sign in another user, and learns this late.
    if (key === PAGE_START_KEY) doubtOwner();
    if (key === LAST_ACCOUNT_KEY && newValue && newValue !== getSignedInUserId()) confirmCurrentUser();
    if (key === USER_KEY && newValue === null && getSignedInUserId() !== null) shutUserOut();
    if (key === USER_KEY && newValue !== null) followSignIn();
  });
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return;
    // The browser has kept this page while others were open. It has heard nothing of them, or had ended before.
    const ownId = getSignedInUserId();
    if (isPageOver()) void leavePage();
    else if (ownId !== null && ownId !== getRememberedUserId()) shutUserOut();
  });
}

/** Hides the chats until the service lets the user in again. */
function shutUserOut(): void {
  useSessionState.setState({ doubt: 'asking' });
  confirmCurrentUser();
}

/**
 * Lets in whoever has signed in on another page while this one was asking for it. Only once: if the service refused this
 * page alone, the two would ask each other in turn for ever.
 */
function followSignIn(): void {
  if (hasFollowedSignIn || useSessionState.getState().gate !== 'sign-in') return;
  hasFollowedSignIn = true;
  confirmCurrentUser();
}

/** Checks the same when the connection ends or is renewed. */
export function watchOwner(): () => void {
  let isFirst = true;
  return addSocketHandlers({
    connect() {
      const { dataUpdatedAt = 0 } = queryClient.getQueryState(ME_QUERY_KEY) ?? {};
      const isKnown = isFirst && isRecent(dataUpdatedAt, JUST_ASKED_MS);
      isFirst = false;
      if (!isKnown) confirmCurrentUser();
    },
    disconnect(reason) {
      if (reason !== 'io client disconnect') confirmCurrentUser();
    },
  });
}

async function loadCurrentUser(signal: AbortSignal): Promise<Me> {
  try {
    const takeInUser = awaitUser();
    const me = await nameCurrentUser(signal);
    storeTabValue('chat:last-logout-reason', null);
    storeTabValue(SIGNING_IN_KEY, null);
    takeInUser(me);
    letUserIn();
    openNextPage();
    return me;
  } catch (error) {
    const isIn = getSignedInUserId() !== null;
    // Whoever may have signed out in another tab is let in by the service alone.
    const isRemembered = rememberedUser() !== null && readTabValue(SIGNING_IN_KEY) === null;
    const isKnown = (isIn || isRemembered) && useSessionState.getState().doubt === null;
    if (!signal.aborted) noteSignInFailure(error, { isKnown, isSure: isIn || getAuthTokenSync() !== null });
    throw error;
  }
}

/** Asks until the answer is certain: somebody may have signed in since the question. Another user gets a new page. */
async function nameCurrentUser(signal: AbortSignal): Promise<Me> {
  for (;;) {
    const [isCertain, nameOwner] = [watchDoubts(), awaitOwner()];
    const me = await getMe({ signal });
    signal.throwIfAborted();
    if (!isCertain()) continue;
    const ownId = getSignedInUserId();
    if (ownId === null) await replaceLastUser(me.user.id);
    if (!nameOwner(me.user.id)) continue;
    return ownId === null || ownId === me.user.id ? me : leavePage();
  }
}

/** Puts away what another user has left here, if no page could do so when they left. */
async function replaceLastUser(userId: string): Promise<void> {
  const lastId = getLastAccountId();
  if (!lastId || lastId === userId) return;
  await runAccountResetHandlers(lastId);
  // The new user cannot know the passcode. On a phone, it protects all accounts, so it stays.
  if (listStoredAccounts().length === 0) await dropLock();
}
