/** Where films were left, on this device. */

import { localKeys, readLocalValue, storeLocalValue } from '../../platform/local-storage';

const KEY_START = 'chat:video-position:';
const MAX_POSITIONS = 200;

/** In seconds; 0 for a film that starts from its beginning. */
export function readVideoPosition(address: string): number {
  const seconds = Number(readLocalValue(KEY_START + address));
  return seconds > 0 && Number.isFinite(seconds) ? seconds : 0;
}

/** Remembers a position, or with 0 none any more. */
export function storeVideoPosition(address: string, seconds: number): void {
  // A file that this page made has another address the next time.
  if (/^(?:blob|data):/i.test(address)) return;
  const key = KEY_START + address;
  storeLocalValue(key, seconds > 0 ? String(seconds) : null);
  const others = localKeys(KEY_START).filter((other) => other !== key);
  for (const other of others.slice(MAX_POSITIONS - 1)) storeLocalValue(other, null);
}
