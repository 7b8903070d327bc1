/** Ends the session of this device at the user's request. */

import { removeStoredAccount } from '../../core/account/auth-token';
import { getStoredAccountAuthToken, listStoredAccounts } from '../../core/account/stored-accounts';
import { leaveSession } from '../../core/connection/force-logout';
import { endPage, leavePage, putAwayUserData } from '../../core/connection/leave-page';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { redirectToSso } from '../../auth/auth-api';
import { dropLock } from '../../auth/lock/lock-store';
import { isNativeApp } from '../../platform/app-kind';
import { exitApp } from '../../platform/browser/app-state';
import { requestAccountLock, terminateOwnSession, terminateSessionOf } from '../devices/sessions-api';

/**
 * Signs an account out on this device. For the account in use, the app then closes or shows the sign-in page. Fails in
 * a browser that cannot reach the service, because only the service can end a browser's session.
 */
export async function signOut(accountId: string): Promise<void> {
  if (accountId !== getSignedInUserId()) return signOutOther(accountId);
  await leaveSession({
    reason: 'signed_out',
    end: async () => {
      try {
        await terminateOwnSession();
      } catch (error) {
        if (!isNativeApp()) throw error;
      }
    },
    goOn: async () => {
      await leaveDevice(accountId);
      if (isNativeApp() && (await exitApp())) return;
      await redirectToSso();
      // The phone shows the sign-in page over the app, which must be ready for the next user by then.
      if (isNativeApp()) await leavePage('/');
    },
  });
}

/** The next page of the app may be long in coming, so this page puts everything away itself. */
async function leaveDevice(accountId: string): Promise<void> {
  await endPage();
  await Promise.all([putAwayUserData(), removeStoredAccount(accountId)]);
  if (listStoredAccounts().length === 0) await dropLock();
}

/** Signs out an account that is stored on this phone but not in use. Without a network the phone forgets it anyway. */
async function signOutOther(accountId: string): Promise<void> {
  const token = await getStoredAccountAuthToken(accountId).catch(() => null);
  if (token) await terminateSessionOf(token).catch(() => {});
  await removeStoredAccount(accountId);
}

/** Signs out all devices. Nobody can sign in again until support unlocks the account. */
export async function lockAccount(): Promise<void> {
  await leaveSession({
    reason: 'account_locked',
    end: requestAccountLock,
    goOn: async () => {
      if (listStoredAccounts().length === 0) await dropLock();
      await leavePage('/');
    },
  });
}
