/** Asking who is signed in, and taking sessions from the identity service. */

import { IDENTITY_URL } from '../config';
import { apiClient } from '../core/api/api-client';
import { getApiBase } from '../core/api/bases';
import { setAuthToken, syncTokenFromCookie } from '../core/auth-token';
import { transformUser } from '../core/records/transform-user';
import type { PrivacySettings, Settings, User } from '../core/records/user';
import { asRecord, isRecord, toTrimmedString } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';
import { openInAppBrowser } from '../platform/external-links';

const ME_TIME_LIMIT_MS = 12_000;
/** The phone hands links of this scheme to the app. */
const SHELL_RETURN_ADDRESS = 'talchat://auth';

export interface Me {
  user: User;
  settings: Settings | null;
  privacy: PrivacySettings | null;
}

export async function getMe(signal?: AbortSignal): Promise<Me> {
  const { data } = await apiClient.get('/me', { timeout: ME_TIME_LIMIT_MS, signal });
  syncTokenFromCookie();
  const { settings, privacy } = asRecord(data);
  return {
    user: transformUser(data),
    settings: isRecord(settings) ? settings : null,
    privacy: isRecord(privacy) ? privacy : null,
  };
}

/** Turns the one-time token of the identity service into a session. A refusal here ends no other session. */
export async function exchangeAccessToken(accessToken: string): Promise<void> {
  const reply = await postAccessToken(accessToken);
  const body = asRecord(await reply.json().catch(() => null)); // A reply that is no JSON holds no token.
  const token = asRecord(body.data).token ?? body.token;
  if (!reply.ok || typeof token !== 'string' || !token) {
    throw new Error(toTrimmedString(body.message) || `Access token exchange failed (HTTP ${reply.status})`);
  }
  await setAuthToken(token);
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

export const storeAuthToken = (token: string): Promise<void> => setAuthToken(token);

/** Takes over a session that the identity service left as a cookie. */
export const onLoginComplete = (): void => syncTokenFromCookie();

/** Leaves for the identity service, which sends the user back signed in. */
export async function redirectToSso(returnAddress = defaultReturnAddress()): Promise<void> {
  const url = `${IDENTITY_URL}/?redirect_uri=${encodeURIComponent(returnAddress)}`;
  if (isNativeApp()) {
    try {
      return await openInAppBrowser(url);
    } catch {
      // The web view itself can show the page as well.
    }
  }
  location.assign(url);
}

const defaultReturnAddress = () => (isNativeApp() ? SHELL_RETURN_ADDRESS : `${location.origin}/`);
