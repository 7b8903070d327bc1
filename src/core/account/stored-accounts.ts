/** The accounts that the phone shell remembers for switching, each with a token of its own. */

import { isNativeApp } from '../../platform/app-kind';
import { readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { pause } from '../../platform/browser/pause';
import { emitAppEvent } from '../events';
import type { StoredAccount } from '../records/user';
import { isExpired, readToken, removeToken } from './token-storage';

const ACTIVE_ACCOUNT_KEY = 'chat-active-account-id';
const ACCOUNTS_KEY = 'chat-auth-accounts';

const PUSH_REMOVAL_LIMIT_MS = 3000;

/** The remembered accounts, the last used one first. */
export function listStoredAccounts(): StoredAccount[] {
  const list = readLocalJson(ACCOUNTS_KEY);
  return Array.isArray(list) ? list.map(readAccount).filter((account) => account !== null) : [];
}

export function writeStoredAccounts(accounts: readonly StoredAccount[]): void {
  const unique = [...new Map(accounts.map((account) => [account.id, account])).values()];
  unique.sort((a, b) => b.lastUsedAt - a.lastUsedAt);
  if (storeLocalValue(ACCOUNTS_KEY, JSON.stringify(unique))) emitAppEvent('chat-accounts-changed');
}

let activeAccountId = readLocalValue(ACTIVE_ACCOUNT_KEY) || null;

export const getActiveAccountId = () => activeAccountId;

export function setActiveAccountId(accountId: string | null): void {
  activeAccountId = accountId;
  storeLocalValue(ACTIVE_ACCOUNT_KEY, accountId);
}

/**
 * The token of a remembered account. An account whose token has expired is forgotten. Fails while the phone's key store is
 * closed.
 */
export async function getStoredAccountAuthToken(accountId: string): Promise<string | null> {
  if (!isNativeApp() || !accountId) return null;
  const stored = await readToken(accountId);
  if (!stored) return null;
  if (!isExpired(stored)) return stored.token;
  await forgetStoredAccount(accountId);
  return null;
}

/** Forgets an account, its token and its push registration. */
export async function forgetStoredAccount(accountId: string): Promise<void> {
  writeStoredAccounts(listStoredAccounts().filter(({ id }) => id !== accountId));
  if (getActiveAccountId() === accountId) setActiveAccountId(null);
  await removeToken(accountId);
  await dropPushRegistration(accountId);
}

/** Ends the push messages of one account, or of all without an id. Does not wait long: the removal may hang. */
export async function dropPushRegistration(accountId?: string): Promise<void> {
  if (!isNativeApp()) return;
  const removal = import('../../platform/phone/push')
    .then(({ removeNativePushAccount }) => removeNativePushAccount(accountId))
    .catch((error: unknown) => console.warn('[accounts] the push registration stays', error));
  await Promise.race([removal, pause(PUSH_REMOVAL_LIMIT_MS)]);
}

let runningSwitches = 0;

export function beginAccountSwitch(): void {
  runningSwitches += 1;
}

export function endAccountSwitch(): void {
  runningSwitches = Math.max(0, runningSwitches - 1);
}

/** While true, refused requests may still belong to the previous account. */
export const isAccountSwitchInProgress = () => runningSwitches > 0;

function readAccount(entry: Record<string, unknown> | null): StoredAccount | null {
  if (!entry?.id || !entry.name) return null;
  const { id, name, username, avatar, initials, lastUsedAt } = entry;
  return {
    id: String(id),
    name: String(name),
    username: username ? String(username) : undefined,
    avatar: avatar ? String(avatar) : undefined,
    initials: initials ? String(initials) : undefined,
    lastUsedAt: Number(lastUsedAt) || 0,
  };
}
