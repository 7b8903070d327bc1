/** The keys of recent pushes. They are lost when the worker ends, but its notifications stay. */

const MAX_KEYS = 200;

/** The time when each key may be used again, with the earliest key first. */
const recentNotificationKeys = new Map<string, number>();

/** Reserves a key and returns its expiry. Null if another push has reserved the key. */
export function rememberNotificationKey(key: string, lifetimeMs: number, now = Date.now()): number | null {
  for (const [known, expiresAt] of recentNotificationKeys) {
    if (expiresAt <= now) recentNotificationKeys.delete(known);
  }
  if (recentNotificationKeys.has(key)) return null;
  recentNotificationKeys.set(key, now + lifetimeMs);
  const [earliest] = recentNotificationKeys.keys();
  if (recentNotificationKeys.size > MAX_KEYS && earliest !== undefined) recentNotificationKeys.delete(earliest);
  return now + lifetimeMs;
}

/** Blocks a key for a while, even if a push has reserved it. */
export function blockNotificationKey(key: string, lifetimeMs: number, now = Date.now()): void {
  recentNotificationKeys.set(key, now + lifetimeMs);
}

/** Releases a reservation, unless the key was reserved again since then. */
export function releaseNotificationKey(key: string, expiresAt: number): void {
  if (recentNotificationKeys.get(key) === expiresAt) recentNotificationKeys.delete(key);
}
