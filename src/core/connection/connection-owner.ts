/**
 * Finds out which user the service sees behind this page. All pages of a browser share one session. When another person
 * signs in on another page, the requests of this page are sent in that person's name.
 */

import { getAuthTokenSync } from '../account/auth-token';
import { getActiveAccountId, isAccountSwitchInProgress } from '../account/stored-accounts';
import { isNativeApp } from '../../platform/app-kind';
import { isRecent } from '../is-recent';
import { type Moment, moment } from '../moment';
import { isPassingStatus } from '../passing-status';
import { getSignedInUserId } from '../stores/signed-in-user';
import { asRecord } from '../text/values';
import { isPageForeground } from './foreground';
import { isSocketConnected } from './socket';

/** The socket closes when its session ends. Without a socket, an answer of the service is valid only for this time. */
const TRUSTED_WITHOUT_SOCKET_MS = 5000;
/** The user comes back with several events. Nobody can sign in elsewhere between them. */
const SAME_RETURN_MS = 1000;
/** How long changes wait after a return. A service that says nothing must not hold them up. */
const RETURN_DOUBT_MS = 3000;
/** While the service fails, the pauses between the questions grow from the first time to the second. */
const SHORTEST_PAUSE_MS = 500;
const LONGEST_PAUSE_MS = 4000;

/** The user whom the service has named since the last doubt. */
let owner: { userId: string; askedAt: Moment; namedAt: number; token: string | null } | null = null;
/** The number of doubts so far. An answer to a question from before the last doubt does not count. */
let doubts = 0;
/**
 * The last moment at which somebody may have signed in on another site, which tells no page of this app. The socket still
 * belongs to the user then, but requests over HTTP may not.
 */
let strayedAt: Moment | null = null;
/** Whether the service has refused the last question, because nobody is signed in. */
let isNobodyIn = false;
let askWhoIsSignedIn: () => Promise<unknown> = async () => null;

let isPageClosing = false;
/** Ends the waiting of the requests that have not found out their sender yet. */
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
  window.addEventListener('focus', notePresence);
  window.addEventListener('blur', notePresence);
  window.document?.addEventListener('visibilitychange', notePresence);
}

let returnedAt = -Infinity;
/** When the user has gone to another page or app. Null while they are here. */
let leftAt: number | null = null;

function notePresence(): void {
  if (isNativeApp()) return; // The phone shell has no shared session.
  if (!isPageForeground()) {
    leftAt ??= Date.now();
    return;
  }
  leftAt = null;
  if (!owner || isRecent(returnedAt, SAME_RETURN_MS)) return;
  returnedAt = Date.now();
  strayedAt = moment();
  // Whatever the user changes next will hardly have to wait.
  void askTogether();
}

/** Work that goes on while the user is elsewhere has to ask now and then. */
function noteAbsence(): void {
  const isLongGone = leftAt !== null && !isRecent(leftAt, TRUSTED_WITHOUT_SOCKET_MS);
  if (isLongGone && owner && !isRecent(owner.namedAt, TRUSTED_WITHOUT_SOCKET_MS)) strayedAt = moment();
}

function notePageClosing(isClosing: boolean): void {
  isPageClosing = isClosing;
  for (const end of waiting) end();
}

/** To be called when another person may have signed in. No change is sent until the service has named the user. */
export function doubtOwner(): void {
  doubts += 1;
  owner = null;
  isNobodyIn = false;
}

/**
 * To be called when the question is sent. The returned function takes the user id in the answer, and returns whether the
 * answer counts. After a doubt it does not: the question must be asked again.
 */
export function awaitOwner(): (userId: string) => boolean {
  const isCertain = watchDoubts();
  const token = getAuthTokenSync();
  const askedAt = moment();
  return (userId) => {
    const counts = isCertain() && getAuthTokenSync() === token;
    if (counts) owner = { userId, askedAt, namedAt: Date.now(), token };
    return counts;
  };
}

/** The returned function tells whether nobody else can have signed in since. */
export function watchDoubts(): () => boolean {
  const doubtsBefore = doubts;
  return () => doubts === doubtsBefore;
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
  if (!hasStrayed()) return;
  const doubt = strayedAt;
  await waitForOwner(Math.min(timeoutMs, RETURN_DOUBT_MS), () => !hasStrayed());
  if (strayedAt === doubt) strayedAt = null;
}

/**
 * Waits for the answer to the question that was asked when the user came back, if it is still under way. Resolves with
 * whether it was.
 */
export async function hearAfterReturn(): Promise<boolean> {
  if (!hasStrayed() || !question || !isRecent(returnedAt, RETURN_DOUBT_MS)) return false;
  await Promise.race([question, pause(returnedAt + RETURN_DOUBT_MS - Date.now())]);
  return true;
}

const hasStrayed = (): boolean => owner !== null && strayedAt !== null && owner.askedAt < strayedAt && !isPageClosing;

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
        const before = owner;
        const status = await askTogether();
        // The question may have been under way already, from before the doubt.
        isWorthAsking = isTrouble(status) || (owner !== null && owner !== before);
      }
    };
    void ask().then(end);
  });
}

const isTrouble = (status: number | null): boolean => status !== null && isPassingStatus(status);

let question: Promise<number | null> | undefined;
let failures = 0;
let failedAt = -Infinity;

/**
 * Asks for everybody who waits. After each failure the pause before the next question is longer, because a service that
 * comes back must not be buried under questions. Resolves with the status of a refusal.
 */
function askTogether(): Promise<number | null> {
  question ??= (async () => {
    const pauseMs = Math.min(SHORTEST_PAUSE_MS * 2 ** (failures - 1), LONGEST_PAUSE_MS);
    if (failures > 0 && isRecent(failedAt, pauseMs)) await pause(pauseMs - (Date.now() - failedAt));
    try {
      await askWhoIsSignedIn();
      failures = 0;
      return null;
    } catch (error) {
      const status = Number(asRecord(error).status) || null;
      isNobodyIn = status !== null && !isTrouble(status);
      failures += 1;
      failedAt = Date.now();
      return status;
    } finally {
      question = undefined;
    }
  })();
  return question;
}

function readOwner(call: Call): ConnectionOwner {
  const isRead = call === 'read';
  const userId = getSignedInUserId();
  if (isNativeApp()) return readAccountOwner(userId);
  // A page without a user shows what everybody may see. Before it changes something, it must know for whom.
  if (!userId) return isRead || isNobodyIn ? 'user' : 'unknown';
  // A closing page cannot ask again, and its last changes would be lost.
  const isTrusted = isRead || isSocketConnected() || isPageClosing;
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
