/** Asks who is signed in, and starts a session on this device. */

import { IDENTITY_URL } from '../config';
import { apiClient } from '../core/api/api-client';
import { errorStatus } from '../core/api/api-errors';
import { request, type Service } from '../core/api/request';
import { getApiBase } from '../core/connection/bases';
import { prepareForNewAccountLogin, setAuthToken, syncTokenFromCookie } from '../core/account/auth-token';
import { listStoredAccounts } from '../core/account/stored-accounts';
import { transformUser } from '../core/records/transform-user';
import type { PrivacySettings, Settings, User } from '../core/records/user';
import { runSignOutHandlers } from '../core/session';
import { forgetRememberedUser } from '../core/stores/auth-store';
import { getRememberedUserId } from '../core/stores/signed-in-user';
import { asRecord, isRecord, toTrimmedString } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';
import { openInAppBrowser } from '../platform/browser/external-links';
import { storeTabValue } from '../platform/browser/local-storage';
import { expectSignInLink } from './expected-sign-in';

const ME_TIME_LIMIT_MS = 12_000;
/** The phone opens links with this scheme in the app. */
export const SHELL_RETURN_ADDRESS = 'talchat://auth';

/** Set in a tab whose user has gone to the identity service, until the service names whoever has come back. */
export const SIGNING_IN_KEY = 'chat:signing-in';

export interface Me {
  user: User;
  settings: Settings | null;
  privacy: PrivacySettings | null;
}

/** Asks who is signed in, or who owns the given token. */
export async function getMe({ signal, token }: { signal?: AbortSignal; token?: string } = {}): Promise<Me> {
  const as = token ? { token } : 'session';
  // For the sake of its cache, the browser would let the tabs ask one after another, and a slow answer would be too late.
  const cache = 'no-store';
  const { data } = await apiClient.get('/me', { timeout: ME_TIME_LIMIT_MS, signal, as, cache });
  if (!token) syncTokenFromCookie();
  const { settings, privacy } = asRecord(data);
  return {
    user: transformUser(data),
    settings: isRecord(settings) ? settings : null,
    privacy: isRecord(privacy) ? privacy : null,
  };
}

/**
 * Starts a session that another device or the identity service has granted. The app must restart after this. In the
 * phone shell, the previous user keeps a separate session, but is no longer the current user.
 */
export async function storeAuthToken(token: string): Promise<void> {
  // A blocked account must not be stored: the user could not return from it to the other accounts of this phone.
  if (listStoredAccounts().length > 0) await getMe({ token });
  const userId = getRememberedUserId();
  if (userId) {
    if (isNativeApp()) await runSignOutHandlers('account-switch');
    forgetRememberedUser(userId);
  }
  await prepareForNewAccountLogin();
  await setAuthToken(token);
}

const TOKEN_EXCHANGE: Service = {
  base: getApiBase,
  describeRefusal: ({ status, data }) =>
    toTrimmedString(asRecord(data).message) || `Access token exchange failed (HTTP ${status})`,
};

/** Exchanges the one-time token of the identity service for a session. A refusal does not end other sessions. */
export async function exchangeAccessToken(accessToken: string): Promise<void> {
  const data = { access_token: accessToken };
  const reply = await request(TOKEN_EXCHANGE, 'POST', '/auth/exchange', { as: 'nobody', data }).catch(nameFailure);
  const answer = asRecord(reply.data);
  const token = asRecord(answer.data).token || answer.token;
  if (typeof token !== 'string' || !token) throw new Error(`Access token exchange failed (HTTP ${reply.status})`);
  await storeAuthToken(token);
}

function nameFailure(error: unknown): never {
  if (errorStatus(error) !== undefined) throw error;
  const { cause } = asRecord(error);
  const reason = cause instanceof Error ? cause.message : String(error);
  throw new Error(`Access token exchange network error: ${reason}`, { cause: error });
}

/** Takes over a session that the identity service has stored in a cookie. */
export const onLoginComplete = (): void => syncTokenFromCookie();

/** Opens the identity service. After signing in there, the user returns. */
export async function redirectToSso(): Promise<void> {
  const returnAddress = isNativeApp() ? SHELL_RETURN_ADDRESS : `${location.origin}/`;
  const url = `${IDENTITY_URL}/?redirect_uri=${encodeURIComponent(returnAddress)}`;
  if (isNativeApp()) {
    expectSignInLink();
    try {
      return await openInAppBrowser(url);
    } catch {
      // The web view can show the page too.
    }
  }
  // Somebody else may come back. While the service fails, they must not be let in as the remembered user.
  forgetRememberedUser();
  storeTabValue(SIGNING_IN_KEY, 'yes'); // Another tab of the former user remembers them again.
  location.assign(url);
}
