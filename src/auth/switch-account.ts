import { removeStoredAccount, switchStoredAccount } from '../core/account/auth-token';
import {
  beginAccountSwitch,
  endAccountSwitch,
  getStoredAccountAuthToken,
  isAccountSwitchInProgress,
} from '../core/account/stored-accounts';
import { errorStatus } from '../core/api/api-errors';
import { leavePage } from '../core/connection/leave-page';
import { runSignOutHandlers, undoSignOutHandlers } from '../core/session';
import { rememberUser } from '../core/stores/auth-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { getMe, type Me } from './auth-api';
import { useLockStore } from './lock/lock-store';
import { passNextStart } from './lock/passcode-lock';

const NEEDS_SIGN_IN = 'Не удалось переключиться: сессия аккаунта устарела. Войдите в этот аккаунт заново.';
const HAS_NO_PROFILE = 'Аккаунт выбран, но профиль не загрузился. Проверьте подключение и попробуйте ещё раз.';

/**
 * Restarts the app with another account that the phone shell remembers. The current account stays until the service has
 * accepted the other one. `findPath` then tells which page to open, or null if the user does not wait for the account
 * any more. Fails with a text for the user.
 */
export async function switchAccountAndOpen(accountId: string, findPath: () => string | null): Promise<void> {
  // Two switches at the same time would mix their tokens.
  if (isAccountSwitchInProgress() || getSignedInUserId() === accountId) return;
  beginAccountSwitch();
  try {
    const { user } = await getMeOf(accountId);
    if (findPath() === null) return;
    await runSignOutHandlers('account-switch');
    // This can take seconds, in which the user may have pressed something else.
    const path = findPath();
    if (path === null) return undoSignOutHandlers();
    await leavePage(path, async () => {
      await switchStoredAccount(accountId);
      // The next page can begin at once.
      rememberUser(user);
      if (!useLockStore.getState().locked) passNextStart();
    });
  } finally {
    endAccountSwitch();
  }
}

/** Reads the user of an account, or fails with a text for the user. Forgets accounts that need a new sign-in. */
async function getMeOf(accountId: string): Promise<Me> {
  try {
    const token = await getStoredAccountAuthToken(accountId);
    if (!token) throw new Error('account_token_missing');
    const me = await getMe({ token });
    if (me.user.id !== accountId) throw new Error('account_token_mismatch');
    return me;
  } catch (error) {
    const isStale = isStaleAccount(error);
    if (isStale) await removeStoredAccount(accountId);
    throw new Error(isStale ? NEEDS_SIGN_IN : HAS_NO_PROFILE, { cause: error });
  }
}

function isStaleAccount(error: unknown): boolean {
  const codes = ['account_token_missing', 'account_token_mismatch'];
  return errorStatus(error) === 401 || (error instanceof Error && codes.includes(error.message));
}
