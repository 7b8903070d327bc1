/** After a long press, the finger is often lifted over a picture. This click must not open the picture. */

import { isRecent } from '../../core/is-recent';

const SUPPRESSED_MS = 850;

let suppressedAt = -Infinity;

/** Makes media ignore clicks for a moment. */
export function suppressMediaClicks(): void {
  suppressedAt = Date.now();
}

export const isMediaClickSuppressed = (): boolean => isRecent(suppressedAt, SUPPRESSED_MS);
