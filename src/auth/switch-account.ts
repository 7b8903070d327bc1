/** Changing between the accounts that the phone shell remembers, without mixing anything of theirs. */

import { errorStatus } from '../core/api/api-errors';
import { ME_QUERY_KEY, queryClient } from '../core/api/query-client';
import { getAuthTokenSync, removeStoredAccount, switchStoredAccount } from '../core/account/auth-token';
import { clearAllMessageCache, clearChatCache } from '../core/cache/chat-cache';
import { clearMediaCache } from '../core/cache/media-cache';
import { emitAppEvent } from '../core/events';
import { updateSocketToken } from '../core/connection/socket';
import type { User } from '../core/records/user';
import { runAccountResetHandlers, runSignOutHandlers } from '../core/session';
import { beginAccountSwitch, endAccountSwitch, getActiveAccountId } from '../core/account/stored-accounts';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { getMe } from './auth-api';
import { forgetSettings, getLastAccountId, takeInUser } from './take-in-user';

const NEEDS_SIGN_IN = 'Не удалось переключиться: сессия аккаунта устарела. Войдите в этот аккаунт заново.';
const HAS_NO_PROFILE = 'Аккаунт выбран, но профиль не загрузился. Проверьте подключение и попробуйте ещё раз.';

/**
 * Goes on as another remembered account. A failure leaves the user in the account they had, and its message tells them
 * why; an account that needs a new sign-in is then no longer remembered.
 */
export async function switchAccount(accountId: string): Promise<void> {
  const previous = { user: useAuthStore.getState().user, ...readStores() };
  if (previous.user?.id === accountId) return;
  beginAccountSwitch();
  try {
    await runSignOutHandlers('account-switch');
    await queryClient.cancelQueries();
    await switchStoredAccount(accountId);
    await emptyStores();
    updateSocketToken(getAuthTokenSync());
    const me = await getMe();
    if (me.user.id !== accountId) throw new Error('account_token_mismatch');
    await clearCaches();
    takeInUser(me);
    queryClient.setQueryData(ME_QUERY_KEY, me);
    emitAppEvent('chat-account-switched', { userId: accountId });
  } catch (error) {
    const isStale = isStaleAccount(error);
    if (isStale) await removeStoredAccount(accountId);
    if (previous.user) await returnTo(previous.user, previous);
    throw new Error(isStale ? NEEDS_SIGN_IN : HAS_NO_PROFILE, { cause: error });
  } finally {
    endAccountSwitch();
  }
}

/** The same for a tap on something of another account: the app starts anew on that page. */
export async function switchAccountAndOpen(accountId: string, path: string): Promise<void> {
  beginAccountSwitch();
  try {
    await runSignOutHandlers('account-switch');
    await switchStoredAccount(accountId);
  } catch (error) {
    endAccountSwitch();
    throw error;
  }
  useAuthStore.getState().setUser(null);
  location.replace(path);
}

/** Forgets the account that used this device so far: in memory and in the caches. */
export async function resetAccountData(): Promise<void> {
  await emptyStores();
  await clearCaches();
}

async function emptyStores(): Promise<void> {
  useAuthStore.getState().setUser(null);
  useChatStore.getState().resetForAccount();
  forgetSettings();
  await runAccountResetHandlers();
}

const clearCaches = () =>
  Promise.allSettled([clearChatCache(getLastAccountId()), clearAllMessageCache(), clearMediaCache()]);

function isStaleAccount(error: unknown): boolean {
  const codes = ['account_token_missing', 'account_token_expired', 'account_token_mismatch'];
  return errorStatus(error) === 401 || (error instanceof Error && codes.includes(error.message));
}

const readStores = () => {
  const { settings, privacy } = useSettingsStore.getState();
  return { settings, privacy, chats: useChatStore.getState().chats };
};

/** Without a network, too, the user finds what they had on screen. */
async function returnTo(previous: User, { settings, privacy, chats }: ReturnType<typeof readStores>): Promise<void> {
  if (getActiveAccountId() !== previous.id) {
    try {
      await switchStoredAccount(previous.id);
    } catch {
      return; // Its own session has ended meanwhile: the sign-in screen follows.
    }
  }
  updateSocketToken(getAuthTokenSync());
  useChatStore.setState({ chats });
  useAuthStore.getState().setUser(previous);
  useSettingsStore.setState({ settings, privacy });
  void queryClient.invalidateQueries({ queryKey: ME_QUERY_KEY });
}
