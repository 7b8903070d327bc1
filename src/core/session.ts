/** Events of a session. Lower layers announce them, and higher layers react. */

import { pause } from '../platform/browser/pause';

export type LeaveKind = 'sign-out' | 'account-switch';

/** What a handler has stopped can go on if the user stays. The returned function does that. */
type LeaveHandler = (kind: LeaveKind) => void | Promise<void | (() => void)>;
type ResetHandler = (leftUserId: string | null) => void | Promise<void>;
type StartHandler = (userId: string) => void | (() => void);

const LEAVE_TIME_LIMIT_MS = 3000;

const leaveHandlers = new Set<LeaveHandler>();
const resetHandlers = new Set<ResetHandler>();
const startHandlers = new Set<StartHandler>();

function register<T>(handlers: Set<T>, handler: T): () => void {
  handlers.add(handler);
  return () => void handlers.delete(handler);
}

/**
 * Runs first when the user signs out or switches accounts. Session, token and socket still work until all handlers have
 * finished. If the service has ended the session, nothing waits for the handlers.
 */
export const onSignOut = (handler: LeaveHandler) => register(leaveHandlers, handler);

/**
 * Runs when a user has left, in the next page and before it shows anything. Handlers delete or seal what this device
 * still has of that user. They must be registered when the page starts. What is only in memory ended with the old page.
 */
export const onAccountReset = (handler: ResetHandler) => register(resetHandlers, handler);

/** Runs when realtime starts for a signed-in user. A returned function runs when that session ends. */
export const onSessionStart = (handler: StartHandler) => register(startHandlers, handler);

let leaving: { runs: ReturnType<LeaveHandler>[]; settled: Promise<unknown> } | null = null;

/** Runs the sign-out handlers once, however many causes there are to leave. */
export function runSignOutHandlers(kind: LeaveKind): Promise<unknown> {
  if (!leaving) {
    const runs = [...leaveHandlers].map(async (handler) => handler(kind));
    leaving = { runs, settled: settleSoon(runs) };
  }
  return leaving.settled;
}

/** Called when the user stays after all. The next attempt runs the handlers again. */
export function undoSignOutHandlers(): void {
  for (const run of leaving?.runs ?? []) {
    Promise.resolve(run).then(
      (goOn) => goOn?.(),
      () => null, // What could not be stopped still goes on.
    );
  }
  leaving = null;
}

/** Resolves with whether everything is put away. Slow handlers go on, but may end with the page. */
export const runAccountResetHandlers = (leftUserId: string | null): Promise<boolean> =>
  settleSoon([...resetHandlers].map(async (handler) => handler(leftUserId)));

/** All handlers share one short time limit, so that a hanging handler cannot block the sign-out. */
function settleSoon(runs: readonly unknown[]): Promise<boolean> {
  const limit = pause(LEAVE_TIME_LIMIT_MS).then(() => false);
  return Promise.race([Promise.allSettled(runs).then(() => true), limit]);
}

let isStarted = false;

/** Whether this page has shown the main screen to its user. */
export const hasSessionStarted = (): boolean => isStarted;

export function runSessionStartHandlers(userId: string): () => void {
  isStarted = true;
  const cleanups = [...startHandlers].map((handler) => handler(userId));
  return () => {
    for (const cleanup of cleanups) cleanup?.();
  };
}
