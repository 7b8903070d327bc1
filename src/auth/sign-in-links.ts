/** The link that returns from the identity service to the phone shell: "talchat://auth?access_token=…". */

import { leavePage } from '../core/connection/leave-page';
import { accountBlockFromError } from '../core/api/api-errors';
import { onAppEvent } from '../core/events';
import { getLaunchUrl, onUrlOpen } from '../platform/browser/app-state';
import { closeInAppBrowser } from '../platform/browser/external-links';
import { tellUser } from '../ui/layers/confirm-action';
import { exchangeAccessToken, SHELL_RETURN_ADDRESS } from './auth-api';
import { endSignInBy, maySignInBy } from './expected-sign-in';
import { sha256Hex } from './sha256';

/** Finished and running exchanges by access token. The phone may pass on the same link in several ways. */
const exchanges = new Map<string, Promise<boolean>>();

/**
 * Signs in with such a link. Returns whether this was a sign-in link and its session is stored. With `navigate`, the
 * app then restarts.
 */
export async function exchangeSignInDeepLink(url: string, { navigate = true } = {}): Promise<boolean> {
  const accessToken = readAccessToken(url);
  if (!accessToken) return false;
  const exchange = exchanges.get(accessToken) ?? exchangeOnce(accessToken);
  exchanges.set(accessToken, exchange);
  const isStored = await exchange;
  if (!isStored) exchanges.delete(accessToken);
  else if (navigate) await startSignedIn();
  return isStored;
}

/** Signs in with the link that started the app, if it is a sign-in link. Never fails. */
export async function exchangeLaunchLink(): Promise<void> {
  const url = await getLaunchUrl().catch(() => null); // A failure means that there was no link.
  if (url) await exchangeSignInDeepLink(url, { navigate: false });
}

/** For pages without the main screen. The main screen handles all links itself. */
export function listenForSignInDeepLinks(): () => void {
  const handle = (url: string) => void exchangeSignInDeepLink(url);
  const stops = [onAppEvent('chatDeepLink', ({ url }) => handle(url)), onUrlOpen(handle)];
  return () => {
    for (const stop of stops) stop();
  };
}

function readAccessToken(url: string): string | null {
  if (!url.startsWith(SHELL_RETURN_ADDRESS) || !URL.canParse(url)) return null;
  return new URL(url).searchParams.get('access_token')?.trim() || null;
}

async function exchangeOnce(accessToken: string): Promise<boolean> {
  const hash = await sha256Hex(accessToken);
  if (!maySignInBy(hash)) return false;
  try {
    await exchangeAccessToken(accessToken);
    endSignInBy(hash);
    return true;
  } catch (error) {
    console.warn('[sign-in] the link was refused', error);
    void tellOfFailure(error);
    return false;
  }
}

/** Without this message, the user would return from the identity service and see no change. */
async function tellOfFailure(error: unknown): Promise<void> {
  await leaveIdentityService();
  const block = accountBlockFromError(error);
  await tellUser('Вход не удался', block?.typeLabel ?? 'Проверьте подключение и попробуйте ещё раз.');
}

async function startSignedIn(): Promise<void> {
  await leaveIdentityService();
  await leavePage('/');
}

const leaveIdentityService = () =>
  closeInAppBrowser().catch(() => {
    // The phone has already closed it.
  });
