/** Moments of a session that lower layers announce and higher ones act on. */

export type LeaveKind = 'sign-out' | 'account-switch';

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
 * Runs first when the user signs out or switches accounts: session, token and socket work until all handlers are done.
 * Where the service has ended the session by itself, nothing waits for them.
 */
export const onSignOut = (handler: LeaveHandler) => register(leaveHandlers, handler);

/** Runs after the user's stores were emptied; whoever keeps state of an account drops it here. */
export const onAccountReset = (handler: ResetHandler) => register(resetHandlers, handler);

/** Runs when realtime starts for a signed-in user; a returned function runs when that session ends. */
export const onSessionStart = (handler: StartHandler) => register(startHandlers, handler);

let leaving: Promise<void> | null = null;

/** Signs out in order: what others have to finish comes first, then `endSession`, which may fail. */
export async function leaveSession(endSession: () => Promise<void>): Promise<void> {
  leaving ??= runHandlers('sign-out');
  try {
    await leaving;
    await endSession();
  } finally {
    leaving = null;
  }
}

/** The end of a session that the user is leaving anyway finds the handlers begun. */
export const runSignOutHandlers = (kind: LeaveKind): Promise<void> => leaving ?? runHandlers(kind);

const runHandlers = (kind: LeaveKind): Promise<void> =>
  settleSoon([...leaveHandlers].map(async (handler) => handler(kind)));

export const runAccountResetHandlers = (): Promise<void> =>
  settleSoon([...resetHandlers].map(async (handler) => handler()));

/** Every handler gets the same short time; leaving an account never waits for a failing one. */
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
