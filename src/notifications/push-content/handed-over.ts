/**
 * Data that the push worker leaves for the page that a click on a notification opens. Anybody can send a link, so the
 * page does not trust its address: only data that the worker left here counts, and only once.
 */

import { isRecent } from '../../core/is-recent';
import { STATE_CACHE } from './worker-protocol';

const PLACE = '/__talchat_handed_over__';
const LIFETIME_MS = 120_000;

/** "emergencyAlert" and "systemNotice" are also the names of the address parameters. */
export type HandedOver = 'emergencyAlert' | 'systemNotice' | 'action';

/** Leaves a text for the page that opens next. */
export async function handOver(kind: HandedOver, text: string): Promise<void> {
  const cache = await caches.open(STATE_CACHE);
  await cache.put(`${PLACE}/${kind}`, new Response(JSON.stringify({ text, at: Date.now() })));
}

/** Takes what the worker left in the last two minutes. When several pages ask, only one gets it. */
export async function takeHandedOver(kind: HandedOver): Promise<string | null> {
  try {
    const cache = await caches.open(STATE_CACHE);
    const left = await cache.match(`${PLACE}/${kind}`);
    if (!left || !(await cache.delete(`${PLACE}/${kind}`))) return null;
    const { text, at } = (await left.json()) as { text: string; at: number };
    return isRecent(at, LIFETIME_MS) ? text : null;
  } catch {
    return null; // Without storage the worker cannot have left anything. A browser that forbids it fails at its name.
  }
}
