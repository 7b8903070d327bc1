/** The question who is signed in. Whoever asks it shares the answer, and the page follows it. */

import { ME_QUERY_KEY, queryClient } from '../core/api/query-client';
import { listStoredAccounts } from '../core/account/stored-accounts';
import { awaitOwner } from '../core/connection/connection-owner';
import { emitAppEvent } from '../core/events';
import { isRecent } from '../core/is-recent';
import { addSocketHandlers } from '../core/realtime/realtime-sync';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { storeTabValue } from '../platform/local-storage';
import { getMe, type Me } from './auth-api';
import { dropLock } from './lock/lock-store';
import { openNextPage } from './next-page';
import { resetAccountData } from './switch-account';
import { isOtherAccount, LAST_ACCOUNT_KEY, takeInUser } from './take-in-user';

/** So long after an answer a connection is still that person's. */
const JUST_ASKED_MS = 10_000;

export const ME_QUERY = {
  queryKey: ME_QUERY_KEY,
  queryFn: ({ signal }: { signal: AbortSignal }) => loadCurrentUser(signal),
  retry: false,
  staleTime: 60_000,
  // Without a network the call has to fail, since that lets a remembered user in.
  networkMode: 'always',
} as const;

/** Asks anew. Until the answer is there, nothing is sent in the name of the user on screen. */
export function confirmCurrentUser(): void {
  awaitOwner(queryClient.fetchQuery({ ...ME_QUERY, staleTime: 0 }));
}

/**
 * Asks at each connection, when one ends (whoever signs in beside this page ends it, and requests find another way),
 * and when another page of this browser takes in somebody else.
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
    if (key === LAST_ACCOUNT_KEY && newValue && newValue !== getSignedInUserId()) confirmCurrentUser();
  };
  window.addEventListener('storage', handleStorage);
  return () => {
    stopListening();
    window.removeEventListener('storage', handleStorage);
  };
}

async function loadCurrentUser(signal: AbortSignal): Promise<Me> {
  const shownId = queryClient.getQueryData<Me>(ME_QUERY_KEY)?.user.id;
  const me = await getMe({ signal });
  signal.throwIfAborted();
  storeTabValue('chat:last-logout-reason', null);
  const isOther = isOtherAccount(me.user.id);
  // The passcode guards all accounts of a phone.
  const isLockForeign = isOther && listStoredAccounts().length === 0;
  if (isOther) await resetAccountData();
  takeInUser(me);
  if (isLockForeign) void dropLock();
  // What the page shows belongs to the person before.
  if (shownId && shownId !== me.user.id) emitAppEvent('chat-account-switched', { userId: me.user.id });
  openNextPage();
  return me;
}
