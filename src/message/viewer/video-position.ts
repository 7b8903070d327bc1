/** Remembers the last positions of videos on this device. */

import { localKeys, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';

const KEY_START = 'chat:video-position:';
const MAX_POSITIONS = 200;

/** In seconds. 0 for a video without a stored position. */
export function readVideoPosition(address: string): number {
  const seconds = Number(readLocalValue(KEY_START + address));
  return seconds > 0 && Number.isFinite(seconds) ? seconds : 0;
}

/** Stores a position. 0 removes the stored one. */
export function storeVideoPosition(address: string, seconds: number): void {
  // Files that this page has made get another address next time, so their position cannot be found again.
  if (/^(?:blob|data):/i.test(address)) return;
  const key = KEY_START + address;
  storeLocalValue(key, seconds > 0 ? String(seconds) : null);
  const others = localKeys(KEY_START).filter((other) => other !== key);
  for (const other of others.slice(MAX_POSITIONS - 1)) storeLocalValue(other, null);
}
