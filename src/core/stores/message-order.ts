/** The order of the messages in a chat. Pure rules, without a store. */

import type { Message } from '../records/message';
import { compareMessageIds, isNumericId } from '../text/ids';
import { hasSameEntries } from '../text/same-data';

/** Sorts sent messages by time, and puts each unsent message where it was written. Returns a sorted list as it is. */
export function sortMessages(messages: Message[]): Message[] {
  const sent = messages.filter((message) => !isUnsent(message));
  if (!isInOrder(sent)) sent.sort(compareSent);
  const unsent = messages.filter(isUnsent).sort((a, b) => writtenAt(a) - writtenAt(b));

  const sorted: Message[] = [];
  let place = 0;
  for (const message of unsent) {
    const next = Math.max(place, placeAmongSent(message, sent));
    sorted.push(...sent.slice(place, next), message);
    place = next;
  }
  sorted.push(...sent.slice(place));
  return hasSameEntries(messages, sorted) ? messages : sorted;
}

/** When the user wrote an own message, by the clock of that device; 0 when this is not known. */
export function writtenAt({ id, clientId = id, from }: Message): number {
  return from === 'me' ? Number(CLIENT_TIME.exec(clientId)?.[1] ?? 0) : 0;
}

/** Ids of unsent messages begin with a word and the time in milliseconds. */
const CLIENT_TIME = /^[a-z]+-(\d+)/;

const isUnsent = ({ id, pending, writtenAfterId }: Message): boolean =>
  pending === true || (writtenAfterId !== undefined && !isNumericId(id));

/**
 * The number of sent messages before an unsent one. A message that is being sent comes last. A failed message stays after
 * the newest message that its writer saw, and after every own message that was written earlier.
 */
function placeAmongSent(unsent: Message, sent: readonly Message[]): number {
  const { pending, writtenAfterId = '' } = unsent;
  if (pending) return sent.length;
  const time = writtenAt(unsent);
  const isBefore = (message: Message): boolean => {
    if (isNumericId(message.id) && compareMessageIds(message.id, writtenAfterId) <= 0) return true;
    const otherTime = writtenAt(message);
    return otherTime > 0 && otherTime < time;
  };
  return sent.findLastIndex(isBefore) + 1;
}

const isInOrder = (sent: readonly Message[]): boolean =>
  sent.every((message, index) => {
    const previous = sent[index - 1];
    return !previous || compareSent(previous, message) <= 0;
  });

function compareSent(a: Message, b: Message): number {
  const byTime = compareTimes(a.rawTime, b.rawTime);
  if (byTime !== 0) return byTime;
  return isNumericId(a.id) && isNumericId(b.id) ? compareMessageIds(a.id, b.id) : 0;
}

/** 0 when the times are equal or one is unknown. */
export function compareTimes(a: string | undefined, b: string | undefined): number {
  if (!a || !b || a === b) return 0;
  // Times of one length in UTC are ordered as texts, which spares long lists the parsing.
  if (a.length === b.length && a.endsWith('Z') && b.endsWith('Z')) return a < b ? -1 : 1;
  return Date.parse(a) - Date.parse(b) || 0;
}
