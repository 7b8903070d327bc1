/** After a long press, the finger is often lifted over a picture. This click must not open the picture. */

const SUPPRESSED_MS = 850;

let suppressedUntil = 0;

/** Makes media ignore clicks for a moment. */
export function suppressMediaClicks(now = Date.now()): void {
  suppressedUntil = now + SUPPRESSED_MS;
}

export const isMediaClickSuppressed = (now = Date.now()): boolean => now <= suppressedUntil;
