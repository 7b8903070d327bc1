/**
 * What was typed in a note right before its page closed. A closing page cannot wait until the service has told the latest
 * text, so the service worker reads it, merges and sends. This file is part of both.
 */

import { hashOf } from '../../core/text/hash';
import { holdsBody, mergeBodies } from './merge-bodies';

interface Words {
  title: string;
  body: string;
}

export interface LastWords {
  serverId: string;
  own: Words;
  /** As the service last had them. */
  saved: Words;
  /** What was sent without an answer. */
  sent: Partial<Words>;
}

/** The changes to send, once the service's latest state is known. A title that another device has changed stays. */
export function joinLastWords({ own, saved, sent }: LastWords, current: Words): Partial<Words> {
  const isTitleKnown = current.title === saved.title || current.title === sent.title;
  const title = isTitleKnown && own.title !== saved.title ? own.title : current.title;
  const isSentThere = sent.body !== undefined && holdsBody(current.body, sent.body, saved.body);
  const body = mergeBodies(isSentThere ? (sent.body ?? '') : saved.body, own.body, current.body);
  return { ...(title !== current.title && { title }), ...(body !== current.body && { body }) };
}

const CACHE = 'talchat-last-words-v1';
const PLACE = '/__talchat_last_words__';

const markOf = (serverId: string, { title, body }: Words): string => String(hashOf([serverId, title, body].join('\n')));

/** Tells the next page that the service has the words. Only the last ones are remembered. */
export async function rememberArrival({ serverId, own }: LastWords): Promise<void> {
  const cache = await caches.open(CACHE);
  await cache.put(PLACE, new Response(markOf(serverId, own)));
}

/** Whether the service worker has sent these words, and nobody has changed them on this device since. */
export async function haveArrived(serverId: string, words: Words): Promise<boolean> {
  try {
    const mark = await (await caches.open(CACHE)).match(PLACE);
    return (await mark?.text()) === markOf(serverId, words);
  } catch {
    return false; // Without this storage there is no service worker either.
  }
}
