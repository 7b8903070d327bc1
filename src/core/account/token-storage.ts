/** Session tokens with their expiry, as the phone's secure store keeps them. A browser has only its cookie. */

import { readPreference, removePreference } from '../../platform/phone/preferences';
import { loadSecureStorage } from '../../platform/phone/secure-store';

export const TOKEN_KEY = 'chat-auth-token';
export const TOKEN_EXPIRES_KEY = 'chat-auth-token-expires-at';
/** How long this device keeps a token. The service ends sessions by its own rules. */
const TOKEN_TTL_MS = 365 * 24 * 60 * 60 * 1000;

export interface StoredToken {
  token: string;
  /** In milliseconds. Null when no expiry was stored, NaN when the stored value was damaged. */
  expiresAt: number | null;
}

export const newExpiry = () => Date.now() + TOKEN_TTL_MS;

export const isExpired = ({ expiresAt }: StoredToken): boolean => expiresAt !== null && !(expiresAt > Date.now());

/**
 * The token of a stored account; without an id, the token of the session. Fails while the phone's key store is closed:
 * its tokens are not lost then.
 */
export async function readToken(accountId?: string): Promise<StoredToken | null> {
  const storage = await loadSecureStorage();
  const token = await storage.get(keyOf(TOKEN_KEY, accountId));
  return token ? { token, expiresAt: readExpiry(await storage.get(keyOf(TOKEN_EXPIRES_KEY, accountId))) } : null;
}

/** Returns whether the token was stored. If not, the session ends with the page. */
export async function writeToken({ token, expiresAt }: StoredToken, accountId?: string): Promise<boolean> {
  try {
    const storage = await loadSecureStorage();
    await storage.set(keyOf(TOKEN_KEY, accountId), token);
    await storage.set(keyOf(TOKEN_EXPIRES_KEY, accountId), String(expiresAt));
    return true;
  } catch {
    return false;
  }
}

/** Removes as much as the stores allow. */
export async function removeToken(accountId?: string): Promise<void> {
  const keys = [keyOf(TOKEN_KEY, accountId), keyOf(TOKEN_EXPIRES_KEY, accountId)];
  await Promise.allSettled(keys.map(async (key) => (await loadSecureStorage()).remove(key)));
}

/** Takes over the token that older versions kept in the shell's preferences. */
export async function migrateToken(): Promise<StoredToken | null> {
  try {
    const token = await readPreference(TOKEN_KEY);
    if (!token) return null;
    const found = { token, expiresAt: readExpiry(await readPreference(TOKEN_EXPIRES_KEY)) ?? newExpiry() };
    const isUsable = !isExpired(found);
    const isTaken = isUsable && (await writeToken(found));
    if (isTaken || !isUsable) await removeMigratedToken();
    return isUsable ? found : null;
  } catch {
    return null; // Unreadable preferences hold no token.
  }
}

export async function removeMigratedToken(): Promise<void> {
  await Promise.allSettled([removePreference(TOKEN_KEY), removePreference(TOKEN_EXPIRES_KEY)]);
}

const keyOf = (key: string, accountId?: string) =>
  accountId ? `${key}:account:${encodeURIComponent(accountId)}` : key;

const readExpiry = (text: string | null): number | null => (text === null ? null : Number(text));
