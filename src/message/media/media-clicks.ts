/** The finger of a long press is lifted over whatever it held: that must not open a picture. */

const SUPPRESSED_MS = 850;

let suppressedUntil = 0;

/** Media take no clicks for a moment. */
export function suppressMediaClicks(now = Date.now()): void {
  suppressedUntil = now + SUPPRESSED_MS;
}

export const isMediaClickSuppressed = (now = Date.now()): boolean => now <= suppressedUntil;
