/**
 * The records about people on this device, separate for each account. They are deleted when the account leaves the
 * device.
 */

import { listStoredAccounts } from '../core/account/stored-accounts';
import { onAppEvent } from '../core/events';
import { onSessionStart } from '../core/session';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { localKeys, storeLocalValue } from '../platform/browser/local-storage';

const KEY_STARTS = { profile: 'chat:user-profile-cache:', friendNotice: 'friendreq-notice:' };

/** The storage key of the signed-in account for a record about a person. */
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

// Accounts can leave a phone without being active, and sessions can end while the app is closed.
onSessionStart((userId) => {
  const forgetLeftAccounts = () => {
    const known = new Set([userId, ...listStoredAccounts().map(({ id }) => id)]);
    forgetAccounts((accountId) => !known.has(accountId));
  };
  forgetLeftAccounts();
  return onAppEvent('chat-accounts-changed', forgetLeftAccounts);
});
