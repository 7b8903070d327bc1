import { makeDeviceId } from '../../core/text/ids';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';

const KEY = 'web-push-device-id';

/**
 * The name of this browser at the service, so that a new subscription replaces the old one. Without storage the name is
 * made from `seed`, the address for pushes, and so stays the same.
 */
export function getWebPushDeviceId(seed = ''): string {
  const known = readLocalValue(KEY);
  if (known) return known;
  const id = makeDeviceId('web');
  if (storeLocalValue(KEY, id)) return id;
  return seed ? `web-${hashOf(seed)}` : 'web';
}

function hashOf(text: string): string {
  let hash = 5381;
  for (let index = 0; index < text.length; index += 1) hash = Math.imul(hash, 33) ^ text.charCodeAt(index);
  return (hash >>> 0).toString(36);
}
