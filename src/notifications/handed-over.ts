/**
 * What the push worker leaves for the page that a click on a notification opens. An address alone proves nothing:
 * anybody can send a link. Whatever it claims counts only when the worker has left it here, and only once.
 */

import { STATE_CACHE } from './worker-protocol';

const PLACE = '/__talchat_handed_over__';
const LIFETIME_MS = 120_000;

/** "emergencyAlert" and "systemNotice" name the parameter of the address that speaks of it. */
export type HandedOver = 'emergencyAlert' | 'systemNotice' | 'action';

/** Leaves a text for the page that opens next. */
export async function handOver(kind: HandedOver, text: string): Promise<void> {
  const cache = await caches.open(STATE_CACHE);
  await cache.put(`${PLACE}/${kind}`, new Response(JSON.stringify({ text, at: Date.now() })));
}

/** Takes what the worker has left a moment ago. Of several pages that ask, one gets it. */
export async function takeHandedOver(kind: HandedOver): Promise<string | null> {
  if (typeof caches === 'undefined') return null;
  try {
    const cache = await caches.open(STATE_CACHE);
    const left = await cache.match(`${PLACE}/${kind}`);
    if (!left || !(await cache.delete(`${PLACE}/${kind}`))) return null;
    const { text, at } = (await left.json()) as { text: string; at: number };
    return Date.now() - at < LIFETIME_MS ? text : null;
  } catch {
    return null; // Without storage nothing can have been left.
  }
}
