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
 * Runs first when an account is signed out or left by a switch. A switch waits for the handlers; after a sign-out, token
 * and socket are gone as soon as each has begun.
 */
export const onSignOut = (handler: LeaveHandler) => register(leaveHandlers, handler);

/** Runs after the user's stores were emptied; whoever keeps state of an account drops it here. */
export const onAccountReset = (handler: ResetHandler) => register(resetHandlers, handler);

/** Runs when realtime starts for a signed-in user; a returned function runs when that session ends. */
export const onSessionStart = (handler: StartHandler) => register(startHandlers, handler);

/** Every handler gets the same short time; leaving an account never waits for a failing one. */
export async function runSignOutHandlers(kind: LeaveKind): Promise<void> {
  const limit = new Promise<void>((resolve) => setTimeout(resolve, LEAVE_TIME_LIMIT_MS));
  const runs = [...leaveHandlers].map(async (handler) => handler(kind));
  await Promise.race([Promise.allSettled(runs), limit]);
}

export async function runAccountResetHandlers(): Promise<void> {
  await Promise.allSettled([...resetHandlers].map(async (handler) => handler()));
}

export function runSessionStartHandlers(userId: string): () => void {
  const cleanups = [...startHandlers].map((handler) => handler(userId));
  return () => {
    for (const cleanup of cleanups) cleanup?.();
  };
}
