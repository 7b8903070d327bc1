/**
 * Finds out which user the service sees behind this page. All pages of a browser share one session. When another person
 * signs in on another page, the requests of this page are sent in that person's name.
 */

import { pause } from '../../platform/browser/pause';
import { getAuthTokenSync } from '../account/auth-token';
import { getActiveAccountId, isAccountSwitchInProgress } from '../account/stored-accounts';
import { isNativeApp } from '../../platform/app-kind';
import { isRecent } from '../is-recent';
import { getSignedInUserId } from '../stores/signed-in-user';
import { followAbsences, getReturnTime, hasStrayed, noteAbsence, watchAbsence } from './absence';
import { doubtOwner, getNamedOwner, TRUSTED_WITHOUT_SOCKET_MS } from './named-owner';
import { askTogether, getQuestion, isNobodyIn, isTrouble, setQuestion } from './owner-question';
import { isSocketConnected } from './socket';

export { awaitOwner, doubtOwner, watchDoubts } from './named-owner';

/** How long changes wait after a return. A service that says nothing must not hold them up. */
const RETURN_DOUBT_MS = 3000;

let isPageClosing = false;
/** Ends the waiting of the requests that have not found out their sender yet. */
const waiting = new Set<() => void>();

/** Sets the function that asks the service for the signed-in user. It must pass the answer on by `awaitOwner`. */
export function setOwnerQuestion(ask: () => Promise<unknown>): void {
  setQuestion(ask);
  // This must come before the listeners that send the last changes of the page.
  window.addEventListener('pagehide', () => notePageClosing(true), { capture: true });
  window.addEventListener('pageshow', ({ persisted }) => {
    notePageClosing(false);
    // The browser has kept this page while other pages were open. They could not tell this page about a sign-in.
    if (persisted) doubtOwner();
  });
  followAbsences();
}

function notePageClosing(isClosing: boolean): void {
  isPageClosing = isClosing;
  for (const end of waiting) end();
}

/** In whose name a request would be sent. */
type ConnectionOwner = 'user' | 'other' | 'unknown';

/** Answers to reads matter less than changes: only a doubt is enough to check them again. */
type Call = 'read' | 'change' | 'change over the socket';

/** Asks the service if necessary, and waits for its answer for at most this time. */
export async function findConnectionOwner(timeoutMs: number, call: Call): Promise<ConnectionOwner> {
  if (call === 'change') await settleReturn(timeoutMs);
  if (readOwner(call) === 'unknown') await waitForOwner(timeoutMs, () => readOwner(call) !== 'unknown');
  return readOwner(call);
}

/** Lets the service name the user again after they have been elsewhere. Without an answer, the former one holds. */
async function settleReturn(timeoutMs: number): Promise<void> {
  noteAbsence();
  if (!mustSettle()) return;
  const trustAgain = watchAbsence();
  await waitForOwner(Math.min(timeoutMs, RETURN_DOUBT_MS), () => !mustSettle());
  trustAgain();
}

const mustSettle = (): boolean => hasStrayed() && !isPageClosing;

/**
 * Waits for the answer to the question that was asked when the user came back, if it is still under way. Resolves with
 * whether it was.
 */
export async function hearAfterReturn(): Promise<boolean> {
  const [question, returnedAt] = [getQuestion(), getReturnTime()];
  if (!mustSettle() || !question || !isRecent(returnedAt, RETURN_DOUBT_MS)) return false;
  await Promise.race([question, pause(returnedAt + RETURN_DOUBT_MS - Date.now())]);
  return true;
}

function waitForOwner(timeoutMs: number, isFound: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      waiting.delete(end);
      resolve();
    };
    const timer = setTimeout(end, timeoutMs);
    waiting.add(end);
    const ask = async () => {
      // Without any answer there is no network. Otherwise the service is in trouble, and may be back soon.
      for (let isWorthAsking = true; isWorthAsking && waiting.has(end) && !isFound();) {
        const before = getNamedOwner();
        const status = await askTogether();
        // The question may have been under way already, from before the doubt.
        const owner = getNamedOwner();
        isWorthAsking = isTrouble(status) || (owner !== null && owner !== before);
      }
    };
    void ask().then(end);
  });
}

function readOwner(call: Call): ConnectionOwner {
  const isRead = call === 'read';
  const userId = getSignedInUserId();
  if (isNativeApp()) return readAccountOwner(userId);
  // A page without a user shows what everybody may see. Before it changes something, it must know for whom.
  if (!userId) return isRead || isNobodyIn() ? 'user' : 'unknown';
  // A closing page cannot ask again, and its last changes would be lost.
  const isTrusted = isRead || isSocketConnected() || isPageClosing;
  const owner = getNamedOwner();
  if (!owner || !(isTrusted || isRecent(owner.namedAt, TRUSTED_WITHOUT_SOCKET_MS))) return 'unknown';
  return owner.userId === userId ? 'user' : 'other';
}

/** The phone shell has no shared session. It sends the token of its active account. */
function readAccountOwner(userId: string | null): ConnectionOwner {
  const accountId = getActiveAccountId();
  if (accountId === userId) return 'user';
  if (accountId !== null) return userId !== null || isAccountSwitchInProgress() ? 'other' : 'user';
  // An account is being added. The token may already belong to that account.
  const owner = getNamedOwner();
  if (owner?.token !== getAuthTokenSync()) return 'unknown';
  return owner?.userId === userId ? 'user' : 'other';
}
