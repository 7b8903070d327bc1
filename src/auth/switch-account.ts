/** Switches between the accounts that the phone shell remembers, without mixing their data. */

import { errorStatus } from '../core/api/api-errors';
import { ME_QUERY_KEY, queryClient } from '../core/api/query-client';
import { getAuthTokenSync, removeStoredAccount, switchStoredAccount } from '../core/account/auth-token';
import { emitAppEvent } from '../core/events';
import { disconnectSocket, updateSocketToken } from '../core/connection/socket';
import { runAccountResetHandlers, runSignOutHandlers } from '../core/session';
import {
  beginAccountSwitch,
  endAccountSwitch,
  getStoredAccountAuthToken,
  isAccountSwitchInProgress,
} from '../core/account/stored-accounts';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { getMe, type Me } from './auth-api';
import { forgetSettings, takeInUser } from './take-in-user';

const NEEDS_SIGN_IN = 'Не удалось переключиться: сессия аккаунта устарела. Войдите в этот аккаунт заново.';
const HAS_NO_PROFILE = 'Аккаунт выбран, но профиль не загрузился. Проверьте подключение и попробуйте ещё раз.';

/** Switches to another remembered account. The current account stays until the service has accepted the other one. */
export async function switchAccount(accountId: string): Promise<void> {
  // Two switches at the same time would mix their tokens.
  if (isAccountSwitchInProgress() || getSignedInUserId() === accountId) return;
  beginAccountSwitch();
  try {
    const me = await getMeOf(accountId);
    await runSignOutHandlers('account-switch');
    await queryClient.cancelQueries();
    await switchStoredAccount(accountId);
    disconnectSocket(); // Its events still belong to the previous account.
    await resetAccountData();
    takeInUser(me);
    updateSocketToken(getAuthTokenSync());
    queryClient.setQueryData(ME_QUERY_KEY, me);
    emitAppEvent('chat-account-switched', { userId: accountId });
  } finally {
    endAccountSwitch();
  }
}

/** Like `switchAccount`, for opening something of another account. The app restarts on that page. */
export async function switchAccountAndOpen(accountId: string, path: string): Promise<void> {
  beginAccountSwitch();
  try {
    await getMeOf(accountId);
    await runSignOutHandlers('account-switch');
    await switchStoredAccount(accountId);
  } catch (error) {
    endAccountSwitch();
    throw error;
  }
  useAuthStore.getState().setUser(null);
  location.replace(path);
}

/** Removes the data of the previous account. */
export async function resetAccountData(): Promise<void> {
  useAuthStore.getState().setUser(null);
  useChatStore.getState().resetForAccount();
  forgetSettings();
  await runAccountResetHandlers();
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
