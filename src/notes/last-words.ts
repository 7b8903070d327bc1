/**
 * What was typed in a note right before its page closed. A closing page cannot wait until the service has told the latest
 * text, so the service worker reads it, merges and sends. This file is part of both.
 */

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
