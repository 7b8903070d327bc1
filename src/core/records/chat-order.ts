/** The order of the chat list: first pinned chats, the latest pin on top, then all others by their last activity. */

import type { Chat } from './chat';
import { compareMessageIds, isNumericId } from '../text/ids';
import { oncePerRecord } from '../text/once-per-record';

/** Negative when the first chat belongs above the second. */
export function compareChatListEntries(a: Chat, b: Chat): number {
  if (a.pinned !== b.pinned) return a.pinned ? -1 : 1;
  return (a.pinned && comparePins(a, b)) || compareActivity(a, b);
}

/** The time when a chat was pinned, in milliseconds; 0 when it is not pinned or the time is unknown. */
const pinnedSortTime = ({ pinned, pinnedAt }: Chat): number => (pinned ? readTime(pinnedAt) : 0);

/** The time of the last message of a chat, in milliseconds; 0 without a message. */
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

/** Compares two message ids; 0 unless both come from the service. */
const compareNumericIds = (a: string | undefined, b: string | undefined): number =>
  a !== undefined && b !== undefined && isNumericId(a) && isNumericId(b) ? compareMessageIds(a, b) : 0;

const byNumbersInText = new Intl.Collator(undefined, { numeric: true });

const readTime = (time: string | null | undefined): number => Date.parse(time ?? '') || 0;
