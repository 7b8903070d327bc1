/** The keys of pushes that came lately. They last as long as the worker; what it still shows outlives it. */

const MAX_KEYS = 200;

/** When each key may be used again, the earliest stored first. */
const recentNotificationKeys = new Map<string, number>();

/** Reserves a key and returns its expiry; null when another push holds it. */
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

/** Keeps a key back for a while, whoever had it before. */
export function blockNotificationKey(key: string, lifetimeMs: number, now = Date.now()): void {
  recentNotificationKeys.set(key, now + lifetimeMs);
}

/** Gives a reservation back, unless something newer has taken its place. */
export function releaseNotificationKey(key: string, expiresAt: number): void {
  if (recentNotificationKeys.get(key) === expiresAt) recentNotificationKeys.delete(key);
}
