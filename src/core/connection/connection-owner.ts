/**
 * Finds out which user the service sees behind this page. All pages of a browser share one session. When another person
 * signs in on another page, the requests of this page are sent in that person's name.
 */

import { getActiveAccountId, isAccountSwitchInProgress } from '../account/stored-accounts';
import { isNativeApp } from '../../platform/app-kind';
import { isRecent } from '../is-recent';
import { getSignedInUserId } from '../stores/signed-in-user';
import { isSocketConnected } from './socket';

/** The socket closes when its session ends. Without a socket, an answer of the service is valid only for this time. */
const TRUSTED_WITHOUT_SOCKET_MS = 5000;

/** The user whom the service has named since the last doubt. */
let owner: { userId: string; namedAt: number } | null = null;
/** The number of doubts so far. An answer to a question from before the last doubt does not count. */
let doubts = 0;
let askWhoIsSignedIn: () => Promise<unknown> = async () => null;

/** Sets the function that asks the service for the signed-in user. It must pass the answer on by `awaitOwner`. */
export function setOwnerQuestion(ask: () => Promise<unknown>): void {
  askWhoIsSignedIn = ask;
}

/** To be called when another person may have signed in. No change is sent until the service has named the user. */
export function doubtOwner(): void {
  doubts += 1;
  owner = null;
}

/** To be called when the question is sent. The returned function takes the user id in the answer. */
export function awaitOwner(): (userId: string) => void {
  const doubtsWhenAsked = doubts;
  return (userId) => {
    if (doubts === doubtsWhenAsked) owner = { userId, namedAt: Date.now() };
  };
}

/** In whose name a change would be sent. */
type ConnectionOwner = 'user' | 'other' | 'unknown';

/** Asks the service if necessary, and waits for its answer for at most this time. */
export async function findConnectionOwner(timeoutMs: number): Promise<ConnectionOwner> {
  const userId = getSignedInUserId();
  if (readOwner(userId) === 'unknown') await Promise.race([askUntilNamed(userId), pause(timeoutMs)]);
  return getSignedInUserId() === userId ? readOwner(userId) : 'other';
}

/** Asks twice, because the first answer may belong to a question from before the doubt. */
async function askUntilNamed(userId: string | null): Promise<void> {
  for (let tries = 0; tries < 2 && readOwner(userId) === 'unknown'; tries += 1) {
    await askWhoIsSignedIn().catch(() => null); // Without an answer, the owner stays unknown.
  }
}

function readOwner(userId: string | null): ConnectionOwner {
  if (isNativeApp()) return readAccountOwner(userId);
  // Signing in is a change too, and nobody is signed in at that time.
  if (!userId) return owner ? 'other' : 'user';
  if (!owner || !(isSocketConnected() || isRecent(owner.namedAt, TRUSTED_WITHOUT_SOCKET_MS))) return 'unknown';
  return owner.userId === userId ? 'user' : 'other';
}

/** The phone shell has no shared session. It sends the token of its active account. */
function readAccountOwner(userId: string | null): ConnectionOwner {
  const accountId = getActiveAccountId();
  const isOther = accountId !== null && accountId !== userId && (userId !== null || isAccountSwitchInProgress());
  return isOther ? 'other' : 'user';
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
