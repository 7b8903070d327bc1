/**
 * The session token, which only the phone shell has. In a browser the session is a cookie that scripts cannot read. The
 * shell keeps the token in its secure store, and this page holds a copy for quick use.
 */

import { isNativeApp } from '../../platform/app-kind';
import { storeLocalValue } from '../../platform/browser/local-storage';
import { forgetSessionCookie, readSessionCookie } from './session-cookie';
import {
  dropPushRegistration,
  forgetStoredAccount,
  getActiveAccountId,
  isAccountSwitchInProgress,
  listStoredAccounts,
  setActiveAccountId,
  writeStoredAccounts,
} from './stored-accounts';
import type { User } from '../records/user';
import {
  isExpired,
  migrateToken,
  newExpiry,
  readToken,
  removeMigratedToken,
  removeToken,
  type StoredToken,
  TOKEN_EXPIRES_KEY,
  TOKEN_KEY,
  writeToken,
} from './token-storage';

let current: StoredToken | null = null;
/** Grows with every change, so that a slow read of the secure store cannot bring an ended session back. */
let changes = 0;

/** The token in memory. Null in a browser, before the secure store was read, and after the token has expired. */
export function getAuthTokenSync(): string | null {
  return isNativeApp() && current && !isExpired(current) ? current.token : null;
}

/**
 * The session token, read from the secure store if this page does not hold it yet. Null also while that store is closed.
 * Never fails.
 */
export async function getAuthToken(): Promise<string | null> {
  if (!isNativeApp()) {
    removeOldCopies();
    return null;
  }
  const known = getAuthTokenSync();
  if (known) return known;

  const changesBefore = changes;
  const stored = await readSession().catch(() => null);
  if (changes !== changesBefore) return getAuthTokenSync();
  if (!stored) return null;
  if (isExpired(stored)) {
    await clearAuthToken();
    return null;
  }
  const found = { token: stored.token, expiresAt: stored.expiresAt ?? newExpiry() };
  hold(found);
  if (stored.expiresAt === null) await writeToken(found);
  return stored.token;
}

/** Loads the token, so that `getAuthTokenSync` can return it. */
export async function initTokenFromPreferences(): Promise<void> {
  if (isNativeApp()) await getAuthToken();
}

/** Stores a new token for the session and for the active account. */
export async function setAuthToken(token: string): Promise<void> {
  removeOldCopies();
  if (!isNativeApp()) return;
  const fresh = { token, expiresAt: newExpiry() };
  hold(fresh);
  await writeSession(fresh, getActiveAccountId());
}

/** Ends the session on this device; with `allAccounts`, also the sessions of all remembered accounts. Never fails. */
export async function clearAuthToken({ allAccounts = false } = {}): Promise<void> {
  hold(null);
  removeOldCopies();
  if (!isNativeApp()) return;

  const activeId = getActiveAccountId();
  const accounts = listStoredAccounts();
  forgetSessionCookie();
  setActiveAccountId(null);
  writeStoredAccounts(allAccounts ? [] : accounts.filter(({ id }) => id !== activeId));

  const leaving = allAccounts ? accounts.map(({ id }) => id) : [];
  if (activeId) leaving.push(activeId);
  await Promise.all([removeToken(), removeMigratedToken(), ...leaving.map((id) => removeToken(id))]);
  if (allAccounts) await dropPushRegistration();
  else if (activeId) await dropPushRegistration(activeId);
}

/** Remembers the session under its user, so that the user can switch back to this account later. */
export async function rememberCurrentAccount(user: User): Promise<void> {
  if (!isNativeApp() || !user.id) return;
  await getAuthToken();
  const session = current;
  if (!session || isExpired(session)) return;
  // During a switch, a late answer about the old account must not get the token of the new one.
  if (isAccountSwitchInProgress() && getActiveAccountId() !== user.id) return;

  const { id, username, avatar, initials } = user;
  const account = { id, name: user.name || username || 'Account', username, avatar, initials, lastUsedAt: Date.now() };
  writeStoredAccounts([...listStoredAccounts(), account]);
  setActiveAccountId(id);
  await writeSession(session, id);
}

/** Switches the session to another remembered account. Fails with a code that tells why the account cannot be used. */
export async function switchStoredAccount(accountId: string): Promise<void> {
  if (!isNativeApp()) throw new Error('multi_account_native_only');
  const stored = await readToken(accountId);
  if (!stored) throw new Error('account_token_missing');
  if (isExpired(stored)) {
    await removeStoredAccount(accountId);
    throw new Error('account_token_expired');
  }
  const next = { token: stored.token, expiresAt: stored.expiresAt ?? newExpiry() };
  hold(next);
  setActiveAccountId(accountId);
  const now = Date.now();
  writeStoredAccounts(
    listStoredAccounts().map((account) => (account.id === accountId ? { ...account, lastUsedAt: now } : account)),
  );
  await writeToken(next);
}

/** Forgets a remembered account. If the account is active, its session ends too. */
export async function removeStoredAccount(accountId: string): Promise<void> {
  const isActive = getActiveAccountId() === accountId;
  if (isActive) hold(null);
  await Promise.all([forgetStoredAccount(accountId), isActive && removeToken()]);
}

/** Makes the next sign-in add an account instead of replacing the active one. */
export async function prepareForNewAccountLogin(): Promise<void> {
  if (!isNativeApp()) return;
  setActiveAccountId(null);
  forgetSessionCookie();
}

/**
 * Takes over the token from a cookie that the identity service has set in the phone shell. The cookie may belong to
 * another account, so it does not replace the valid token of an active account unless `force` is set.
 */
export function syncTokenFromCookie({ force = false } = {}): void {
  removeOldCopies();
  if (!isNativeApp()) return;
  const token = readSessionCookie();
  if (!token) return;
  const held = getAuthTokenSync();
  if (force || !getActiveAccountId() || !held || held === token) void setAuthToken(token);
}

function hold(token: StoredToken | null): void {
  current = token;
  changes += 1;
}

/** Writes both copies at once, so that a sign-out at the same time finds and removes both. */
async function writeSession(token: StoredToken, accountId: string | null): Promise<void> {
  await Promise.all([writeToken(token), accountId && writeToken(token, accountId)]);
}

const readSession = async () => (await readActiveToken()) ?? (await readToken()) ?? migrateToken();

async function readActiveToken(): Promise<StoredToken | null> {
  const accountId = getActiveAccountId();
  if (!accountId) return null;
  const stored = await readToken(accountId);
  if (!stored && getActiveAccountId() === accountId) setActiveAccountId(null);
  return stored;
}

/** Old versions left the token where every script of the page can read it. */
function removeOldCopies(): void {
  storeLocalValue(TOKEN_KEY, null);
  storeLocalValue(TOKEN_EXPIRES_KEY, null);
}
