/** Events of a session. Lower layers announce them, and higher layers react. */

type LeaveKind = 'sign-out' | 'account-switch';

type LeaveHandler = (kind: LeaveKind) => void | Promise<void>;
type ResetHandler = () => void | Promise<void>;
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

/** Runs after the user's stores were emptied. Handlers drop the state that they keep for the account. */
export const onAccountReset = (handler: ResetHandler) => register(resetHandlers, handler);

/** Runs when realtime starts for a signed-in user. A returned function runs when that session ends. */
export const onSessionStart = (handler: StartHandler) => register(startHandlers, handler);

let leaving: Promise<void> | null = null;

/** Signs out: first runs the sign-out handlers, then `endSession`, which may fail. */
export async function leaveSession(endSession: () => Promise<void>): Promise<void> {
  leaving ??= runHandlers('sign-out');
  try {
    await leaving;
    await endSession();
  } finally {
    leaving = null;
  }
}

/** If the user is already signing out, the handlers do not run again. */
export const runSignOutHandlers = (kind: LeaveKind): Promise<void> => leaving ?? runHandlers(kind);

const runHandlers = (kind: LeaveKind): Promise<void> =>
  settleSoon([...leaveHandlers].map(async (handler) => handler(kind)));

export const runAccountResetHandlers = (): Promise<void> =>
  settleSoon([...resetHandlers].map(async (handler) => handler()));

/** All handlers share one short time limit, so that a hanging handler cannot block the sign-out. */
async function settleSoon(runs: readonly Promise<void>[]): Promise<void> {
  const limit = new Promise<void>((resolve) => setTimeout(resolve, LEAVE_TIME_LIMIT_MS));
  await Promise.race([Promise.allSettled(runs), limit]);
}

export function runSessionStartHandlers(userId: string): () => void {
  const cleanups = [...startHandlers].map((handler) => handler(userId));
  return () => {
    for (const cleanup of cleanups) cleanup?.();
  };
}
