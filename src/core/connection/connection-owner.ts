/**
 * Whose connection it is. A browser has one session for all its pages: when another person signs in beside this page,
 * the service takes its requests for theirs.
 */

import { getActiveAccountId, isAccountSwitchInProgress } from '../account/stored-accounts';
import { isNativeApp } from '../../platform/app-kind';
import { isRecent } from '../is-recent';
import { getSignedInUserId } from '../stores/signed-in-user';
import { isSocketConnected } from './socket';

/** The socket breaks when its session ends. Without the socket, an answer of the service counts only for a moment. */
const TRUSTED_WITHOUT_SOCKET_MS = 5000;

/** The person whom the service has named since the last doubt. */
let owner: { userId: string; namedAt: number } | null = null;
/** Counts the doubts: an answer to an older question settles none of them. */
let doubts = 0;
let askWhoIsSignedIn: () => Promise<unknown> = async () => null;

/** Hands in the question to the service. Its answer has to come by `awaitOwner`. */
export function setOwnerQuestion(ask: () => Promise<unknown>): void {
  askWhoIsSignedIn = ask;
}

/** Another person may have signed in. No change is sent until the service has said who it takes this page for. */
export function doubtOwner(): void {
  doubts += 1;
  owner = null;
}

/** To be called when the question goes out; the returned function takes the id of the person in the answer. */
export function awaitOwner(): (userId: string) => void {
  const doubtsWhenAsked = doubts;
  return (userId) => {
    if (doubts === doubtsWhenAsked) owner = { userId, namedAt: Date.now() };
  };
}

/** Whose name a change would go out in: the user's own, another person's, or nobody knows yet. */
type ConnectionOwner = 'user' | 'other' | 'unknown';

/** Asks the service where that is needed, and waits so long for its answer. */
export async function findConnectionOwner(timeoutMs: number): Promise<ConnectionOwner> {
  const userId = getSignedInUserId();
  if (readOwner(userId) === 'unknown') await Promise.race([askUntilNamed(userId), pause(timeoutMs)]);
  return getSignedInUserId() === userId ? readOwner(userId) : 'other';
}

/** The first answer may belong to a question from before the doubt. */
async function askUntilNamed(userId: string | null): Promise<void> {
  for (let tries = 0; tries < 2 && readOwner(userId) === 'unknown'; tries += 1) {
    await askWhoIsSignedIn().catch(() => null); // Without an answer the owner stays unknown.
  }
}

function readOwner(userId: string | null): ConnectionOwner {
  if (isNativeApp()) return readAccountOwner(userId);
  // Signing in is a change, too, and there is nobody yet whose name it could go out in.
  if (!userId) return owner ? 'other' : 'user';
  if (!owner || !(isSocketConnected() || isRecent(owner.namedAt, TRUSTED_WITHOUT_SOCKET_MS))) return 'unknown';
  return owner.userId === userId ? 'user' : 'other';
}

/** The phone shell sends the token of its active account, whoever else signs in on the phone. */
function readAccountOwner(userId: string | null): ConnectionOwner {
  const accountId = getActiveAccountId();
  const isOther = accountId !== null && accountId !== userId && (userId !== null || isAccountSwitchInProgress());
  return isOther ? 'other' : 'user';
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
