/** The query for the signed-in user. All callers share the answer, and the page adapts to it. */

import { ME_QUERY_KEY, queryClient } from '../core/api/query-client';
import { listStoredAccounts } from '../core/account/stored-accounts';
import { awaitOwner, doubtOwner } from '../core/connection/connection-owner';
import { emitAppEvent } from '../core/events';
import { isRecent } from '../core/is-recent';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { storeLocalValue, storeTabValue } from '../platform/local-storage';
import { getMe, type Me } from './auth-api';
import { LAST_ACCOUNT_KEY } from './last-account';
import { dropLock } from './lock/lock-store';
import { openNextPage } from './next-page';
import { resetAccountData } from './switch-account';
import { isOtherAccount, takeInUser } from './take-in-user';

/** If the last answer is younger than this, a new connection needs no further check. */
const JUST_ASKED_MS = 10_000;

export const ME_QUERY = {
  queryKey: ME_QUERY_KEY,
  queryFn: ({ signal }: { signal: AbortSignal }) => loadCurrentUser(signal),
  retry: false,
  staleTime: 60_000,
  // Without a network, the request must fail at once, because the app then lets the remembered user in.
  networkMode: 'always',
} as const;

/** Asks the service again, even if the last answer is recent. */
export const askWhoIsSignedIn = (): Promise<Me> => queryClient.fetchQuery({ ...ME_QUERY, staleTime: 0 });

/** Asks again after a possible change of the user. Until the answer arrives, no change is sent in the user's name. */
export function confirmCurrentUser(): void {
  doubtOwner();
  askWhoIsSignedIn().catch(() => null); // The next change of the user asks again.
}

/**
 * Checks whether another user has signed in outside this page. This is possible when the connection ends or is renewed,
 * and when another page of this browser starts or has a new user.
 */
export function watchOwner(): () => void {
  let isFirst = true;
  const stopListening = addSocketHandlers({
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
  const handleStorage = ({ key, newValue }: StorageEvent) => {
    if (key === PAGE_START_KEY) doubtOwner();
    if (key === LAST_ACCOUNT_KEY && newValue && newValue !== getSignedInUserId()) confirmCurrentUser();
  };
  window.addEventListener('storage', handleStorage);
  return () => {
    stopListening();
    window.removeEventListener('storage', handleStorage);
  };
}

/** Changes with each start of a page, because a new page may sign in another user and learn this late. */
const PAGE_START_KEY = 'chat:page-started-at';
let hasAsked = false;

function tellOtherPages(): void {
  if (!hasAsked) storeLocalValue(PAGE_START_KEY, String(Date.now()));
  hasAsked = true;
}

async function loadCurrentUser(signal: AbortSignal): Promise<Me> {
  const shownId = queryClient.getQueryData<Me>(ME_QUERY_KEY)?.user.id;
  tellOtherPages();
  const nameOwner = awaitOwner();
  const me = await getMe({ signal });
  signal.throwIfAborted();
  nameOwner(me.user.id);
  storeTabValue('chat:last-logout-reason', null);
  const isOther = isOtherAccount(me.user.id);
  // On a phone, the passcode protects all accounts, so it stays.
  const isLockForeign = isOther && listStoredAccounts().length === 0;
  if (isOther) await resetAccountData();
  takeInUser(me);
  if (isLockForeign) void dropLock();
  // The page still shows data of the previous user.
  if (shownId && shownId !== me.user.id) emitAppEvent('chat-account-switched', { userId: me.user.id });
  openNextPage();
  return me;
}
