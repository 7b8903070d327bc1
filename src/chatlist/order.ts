/** The one order of the chat list: what the user pinned last, then where something happened last. */

import type { Chat } from '../core/records/chat';
import { compareMessageIds, isNumericId } from '../core/text/ids';
import { oncePerRecord } from '../core/text/once-per-record';

/** Negative when the first chat stands above the second. */
export function compareChatListEntries(a: Chat, b: Chat): number {
  if (a.pinned !== b.pinned) return a.pinned ? -1 : 1;
  return (a.pinned && comparePins(a, b)) || compareActivity(a, b);
}

/** When a chat was pinned, in milliseconds; 0 when it is not, or nobody knows. */
const pinnedSortTime = ({ pinned, pinnedAt }: Chat): number => (pinned ? readTime(pinnedAt) : 0);

/** When the last message of a chat was written, in milliseconds; 0 without one. */
const chatActivityTime = oncePerRecord(({ lastMessageAt, lastMessageId, messages }: Chat): number => {
  if (lastMessageAt) return readTime(lastMessageAt);
  return readTime(messages?.findLast(({ id }) => id === lastMessageId)?.rawTime);
});

function comparePins(a: Chat, b: Chat): number {
  return pinnedSortTime(b) - pinnedSortTime(a) || compareNumericIds(b.id, a.id);
}

function compareActivity(a: Chat, b: Chat): number {
  const [timeOfA, timeOfB] = [chatActivityTime(a), chatActivityTime(b)];
  if (timeOfA && timeOfB && timeOfA !== timeOfB) return timeOfB - timeOfA;
  return (
    compareNumericIds(b.lastMessageId, a.lastMessageId) ||
    Number(timeOfB > 0) - Number(timeOfA > 0) ||
    byNumbersInText.compare(b.id, a.id)
  );
}

/** 0 unless both are ids of the service. */
const compareNumericIds = (a: string | undefined, b: string | undefined): number =>
  a !== undefined && b !== undefined && isNumericId(a) && isNumericId(b) ? compareMessageIds(a, b) : 0;

const byNumbersInText = new Intl.Collator(undefined, { numeric: true });

const readTime = (time: string | null | undefined): number => Date.parse(time ?? '') || 0;
