/** Ending the session of this device on the user's own wish. */

import { removeStoredAccount } from '../../core/account/auth-token';
import { getStoredAccountAuthToken, listStoredAccounts } from '../../core/account/stored-accounts';
import { forceLogout } from '../../core/connection/force-logout';
import { leaveSession } from '../../core/session';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { redirectToSso } from '../../auth/auth-api';
import { dropLock } from '../../auth/lock/lock-store';
import { isNativeApp } from '../../platform/app-kind';
import { exitApp } from '../../platform/app-state';
import { requestAccountLock, terminateOwnSession, terminateSessionOf } from '../devices/sessions-api';

/**
 * Signs an account out on this device. Whoever signs out themselves leaves the app, or is led to the sign-in. Fails in a
 * browser that cannot reach the service, since only the service can end a browser's session.
 */
export async function signOut(accountId: string): Promise<void> {
  if (accountId !== getSignedInUserId()) return signOutOther(accountId);
  await leaveSession(async () => {
    try {
      await terminateOwnSession();
    } catch (error) {
      if (!isNativeApp()) throw error;
    }
    await forceLogout('signed_out');
  });
  await removeStoredAccount(accountId);
  if (listStoredAccounts().length === 0) await dropLock();
  if (!isNativeApp() || !(await exitApp())) await redirectToSso();
}

/** An account that this phone only remembers. Without a network it is forgotten all the same. */
async function signOutOther(accountId: string): Promise<void> {
  const token = await getStoredAccountAuthToken(accountId);
  if (token) await terminateSessionOf(token).catch(() => {});
  await removeStoredAccount(accountId);
}

/** Signs out all devices and keeps everybody from signing in again until the support has helped. */
export async function lockAccount(): Promise<void> {
  await leaveSession(async () => {
    await requestAccountLock();
    await forceLogout('account_locked');
  });
  if (listStoredAccounts().length === 0) await dropLock();
  location.replace('/');
}
