/**
 * Finds out which user the service sees behind this page. All pages of a browser share one session. When another person
 * signs in on another page, the requests of this page are sent in that person's name.
 */

import { getAuthTokenSync } from '../account/auth-token';
import { getActiveAccountId, isAccountSwitchInProgress } from '../account/stored-accounts';
import { isNativeApp } from '../../platform/app-kind';
import { isRecent } from '../is-recent';
import { getSignedInUserId } from '../stores/signed-in-user';
import { asRecord } from '../text/values';
import { isSocketConnected } from './socket';

/** The socket closes when its session ends. Without a socket, an answer of the service is valid only for this time. */
const TRUSTED_WITHOUT_SOCKET_MS = 5000;
/** While the service fails, each pause before the next question is longer by this time. */
const PAUSE_STEP_MS = 500;

/** The user whom the service has named since the last doubt. */
let owner: { userId: string; namedAt: number; token: string | null } | null = null;
/** The number of doubts so far. An answer to a question from before the last doubt does not count. */
let doubts = 0;
let askWhoIsSignedIn: () => Promise<unknown> = async () => null;

let isPageClosing = false;
/** Ends the waiting of the changes that have not found out their sender yet. */
const waiting = new Set<() => void>();

/** Sets the function that asks the service for the signed-in user. It must pass the answer on by `awaitOwner`. */
export function setOwnerQuestion(ask: () => Promise<unknown>): void {
  askWhoIsSignedIn = ask;
  // This must come before the listeners that send the last changes of the page.
  window.addEventListener('pagehide', () => notePageClosing(true), { capture: true });
  window.addEventListener('pageshow', ({ persisted }) => {
    notePageClosing(false);
    // The browser has kept this page while other pages were open. They could not tell this page about a sign-in.
    if (persisted) doubtOwner();
  });
}

function notePageClosing(isClosing: boolean): void {
  isPageClosing = isClosing;
  for (const end of waiting) end();
}

/** To be called when another person may have signed in. No change is sent until the service has named the user. */
export function doubtOwner(): void {
  doubts += 1;
  owner = null;
}

/** To be called when the question is sent. The returned function takes the user id in the answer. */
export function awaitOwner(): (userId: string) => void {
  const doubtsWhenAsked = doubts;
  const token = getAuthTokenSync();
  return (userId) => {
    if (doubts === doubtsWhenAsked) owner = { userId, namedAt: Date.now(), token };
  };
}

/** In whose name a change would be sent. */
type ConnectionOwner = 'user' | 'other' | 'unknown';

/** Asks the service if necessary, and waits for its answer for at most this time. */
export async function findConnectionOwner(timeoutMs: number): Promise<ConnectionOwner> {
  const userId = getSignedInUserId();
  if (readOwner(userId) === 'unknown') await waitForOwner(userId, timeoutMs);
  return getSignedInUserId() === userId ? readOwner(userId) : 'other';
}

function waitForOwner(userId: string | null, timeoutMs: number): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      waiting.delete(end);
      resolve();
    };
    const timer = setTimeout(end, timeoutMs);
    waiting.add(end);
    void askUntilNamed(userId, () => waiting.has(end)).then(end);
  });
}

/**
 * Asks at least twice, because the first answer may belong to a question from before the doubt. While the service
 * fails, asks again after a pause.
 */
async function askUntilNamed(userId: string | null, isWaiting: () => boolean): Promise<void> {
  for (let tries = 1; isWaiting() && readOwner(userId) === 'unknown'; tries += 1) {
    const error = await askWhoIsSignedIn().then(() => null, asRecord);
    if (Number(error?.status) >= 500) await pause(PAUSE_STEP_MS * tries);
    else if (tries > 1) return;
  }
}

function readOwner(userId: string | null): ConnectionOwner {
  if (isNativeApp()) return readAccountOwner(userId);
  // Signing in is a change too, and nobody is signed in at that time.
  if (!userId) return owner ? 'other' : 'user';
  // A closing page cannot ask again, and its last changes would be lost.
  const isTrusted = isSocketConnected() || isPageClosing;
  if (!owner || !(isTrusted || isRecent(owner.namedAt, TRUSTED_WITHOUT_SOCKET_MS))) return 'unknown';
  return owner.userId === userId ? 'user' : 'other';
}

/** The phone shell has no shared session. It sends the token of its active account. */
function readAccountOwner(userId: string | null): ConnectionOwner {
  const accountId = getActiveAccountId();
  if (accountId === userId) return 'user';
  if (accountId !== null) return userId !== null || isAccountSwitchInProgress() ? 'other' : 'user';
  // An account is being added. The token may already belong to that account.
  if (owner?.token !== getAuthTokenSync()) return 'unknown';
  return owner?.userId === userId ? 'user' : 'other';
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
