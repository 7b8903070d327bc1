/** Asking who is signed in, and beginning a session on this device. */

import { IDENTITY_URL } from '../config';
import { apiClient } from '../core/api/api-client';
import { getApiBase } from '../core/connection/bases';
import { prepareForNewAccountLogin, setAuthToken, syncTokenFromCookie } from '../core/account/auth-token';
import { beginAccountSwitch, endAccountSwitch, listStoredAccounts } from '../core/account/stored-accounts';
import { transformUser } from '../core/records/transform-user';
import type { PrivacySettings, Settings, User } from '../core/records/user';
import { useAuthStore } from '../core/stores/auth-store';
import { asRecord, isRecord, toTrimmedString } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';
import { openInAppBrowser } from '../platform/external-links';
import { expectSignInLink } from './expected-sign-in';

const ME_TIME_LIMIT_MS = 12_000;
/** The phone hands links of this scheme to the app. */
export const SHELL_RETURN_ADDRESS = 'talchat://auth';

export interface Me {
  user: User;
  settings: Settings | null;
  privacy: PrivacySettings | null;
  /** What was changed after this moment may be missing. */
  askedAt: number;
}

/** Asks as whoever is signed in, or as the owner of another token. */
export async function getMe({ signal, token }: { signal?: AbortSignal; token?: string } = {}): Promise<Me> {
  const askedAt = Date.now();
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined;
  const { data } = await apiClient.get('/me', { timeout: ME_TIME_LIMIT_MS, signal, headers });
  if (!token) syncTokenFromCookie();
  const { settings, privacy } = asRecord(data);
  return {
    user: transformUser(data),
    settings: isRecord(settings) ? settings : null,
    privacy: isRecord(privacy) ? privacy : null,
    askedAt,
  };
}

/**
 * Begins a session that another device or the identity service has granted; the app has to start anew after it.
 * Whoever was signed in before keeps an own session in the phone shell, and is no longer taken for the present user.
 */
export async function storeAuthToken(token: string): Promise<void> {
  if (listStoredAccounts().length > 0) await makeSureOfAccount(token);
  await prepareForNewAccountLogin();
  useAuthStore.getState().setUser(null);
  await setAuthToken(token);
}

/** A blocked account would shut out the others of this phone, since nothing leads back from it. */
async function makeSureOfAccount(token: string): Promise<void> {
  beginAccountSwitch();
  try {
    await getMe({ token });
  } finally {
    endAccountSwitch();
  }
}

/** Turns the one-time token of the identity service into a session. A refusal ends no other session. */
export async function exchangeAccessToken(accessToken: string): Promise<void> {
  const reply = await postAccessToken(accessToken);
  const body = asRecord(await reply.json().catch(() => null)); // A reply that is no JSON holds no token.
  const token = asRecord(body.data).token ?? body.token;
  if (!reply.ok || typeof token !== 'string' || !token) {
    throw new Error(toTrimmedString(body.message) || `Access token exchange failed (HTTP ${reply.status})`);
  }
  await storeAuthToken(token);
}

async function postAccessToken(accessToken: string): Promise<Response> {
  try {
    return await fetch(`${getApiBase()}/auth/exchange`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ access_token: accessToken }),
    });
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    throw new Error(`Access token exchange network error: ${reason}`, { cause: error });
  }
}

/** Takes over a session that the identity service left as a cookie. */
export const onLoginComplete = (): void => syncTokenFromCookie();

/** Leaves for the identity service, which sends the user back signed in. */
export async function redirectToSso(): Promise<void> {
  const returnAddress = isNativeApp() ? SHELL_RETURN_ADDRESS : `${location.origin}/`;
  const url = `${IDENTITY_URL}/?redirect_uri=${encodeURIComponent(returnAddress)}`;
  if (isNativeApp()) {
    expectSignInLink();
    try {
      return await openInAppBrowser(url);
    } catch {
      // The web view itself can show the page as well.
    }
  }
  location.assign(url);
}
