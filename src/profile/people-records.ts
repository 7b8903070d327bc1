/** What this device keeps about people, for each account apart. It leaves the device with the account. */

import { listStoredAccounts } from '../core/account/stored-accounts';
import { onAppEvent } from '../core/events';
import { onSessionStart, onSignOut } from '../core/session';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { localKeys, storeLocalValue } from '../platform/local-storage';

const KEY_STARTS = { profile: 'chat:user-profile-cache:', friendNotice: 'friendreq-notice:' };

/** Where the signed-in account keeps something about a person. */
export const personKey = (kind: keyof typeof KEY_STARTS, userId: string): string =>
  `${KEY_STARTS[kind]}${getSignedInUserId()}:${userId}`;

function forgetAccounts(hasLeft: (accountId: string) => boolean): void {
  for (const start of Object.values(KEY_STARTS)) {
    for (const key of localKeys(start)) {
      const [accountId = ''] = key.slice(start.length).split(':');
      if (hasLeft(accountId)) storeLocalValue(key, null);
    }
  }
}

onSignOut((kind) => {
  const leaving = getSignedInUserId();
  if (kind === 'sign-out') forgetAccounts((accountId) => accountId === leaving);
});

// A phone signs its other accounts out without going on as each of them, and sessions end while the app is closed.
onSessionStart((userId) => {
  const forgetLeftAccounts = () => {
    const known = new Set([userId, ...listStoredAccounts().map(({ id }) => id)]);
    forgetAccounts((accountId) => !known.has(accountId));
  };
  forgetLeftAccounts();
  return onAppEvent('chat-accounts-changed', forgetLeftAccounts);
});
