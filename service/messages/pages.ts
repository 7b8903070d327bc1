import { readCount, readId, readTime } from '../http/read.ts';
import type { MessageRow, UserRow } from '../state/records.ts';
import { isVisible } from '../chats/access.ts';
import { firstFrom } from '../state/chat-store.ts';

interface MessagePage {
  /** Oldest first. */
  messages: MessageRow[];
  /** The cursor of the previous page. Null at the start of the history. */
  prevCursor: string | null;
}

type Query = Record<string, unknown>;

const PAGE_SIZE = 50;
const MAX_PAGE_SIZE = 1000;

/** The newest page of a list, or the page before a cursor. */
export function pageBefore(list: readonly MessageRow[], viewer: UserRow | null, query: Query): MessagePage {
  const limit = readCount(query.limit, PAGE_SIZE, MAX_PAGE_SIZE);
  const before = readId(query.before);
  const accept = filterFor(viewer, query);
  const end = before ? firstFrom(list, before) : list.length;
  return collectBefore(list, end, limit, accept);
}

/** A page around the given message. Undefined if the list does not contain it. */
export function pageAround(
  list: readonly MessageRow[],
  viewer: UserRow | null,
  messageId: number,
  query: Query,
): MessagePage | undefined {
  const limit = readCount(query.limit, PAGE_SIZE, MAX_PAGE_SIZE);
  const accept = filterFor(viewer, query);
  const middle = firstFrom(list, messageId);
  const asked = list[middle];
  if (asked?.id !== messageId || !accept(asked)) return undefined;
  const after = collect(list, middle, 1, Math.ceil(limit / 2), accept);
  const { messages, prevCursor } = collectBefore(list, middle, limit - after.length, accept);
  return { messages: [...messages, ...after], prevCursor };
}

/** The first `limit` messages within a period. */
export function pageBetween(list: readonly MessageRow[], viewer: UserRow | null, query: Query) {
  const limit = readCount(query.limit, MAX_PAGE_SIZE, MAX_PAGE_SIZE);
  const from = readTime(query.from) ?? '';
  const to = readTime(query.to) ?? '9999';
  const accept = filterFor(viewer, query);
  const within = list.filter((message) => message.createdAt >= from && message.createdAt < to && accept(message));
  return { messages: within.slice(0, limit), truncated: within.length > limit };
}

function filterFor(viewer: UserRow | null, query: Query) {
  const topicId = readId(query.topicId);
  return (message: MessageRow) => isVisible(message, viewer) && (!topicId || message.topicId === topicId);
}

function collectBefore(
  list: readonly MessageRow[],
  end: number,
  limit: number,
  accept: (message: MessageRow) => boolean,
): MessagePage {
  const found = collect(list, end - 1, -1, limit + 1, accept);
  const messages = found.slice(0, limit).reverse();
  const more = found.length > limit;
  return { messages, prevCursor: more ? String(messages[0]?.id ?? end) : null };
}

/** Walks through the list in one direction until there are enough messages. */
function collect(
  list: readonly MessageRow[],
  start: number,
  step: 1 | -1,
  limit: number,
  accept: (message: MessageRow) => boolean,
): MessageRow[] {
  const found: MessageRow[] = [];
  for (let index = start; found.length < limit; index += step) {
    const message = list[index];
    if (!message) break;
    if (accept(message)) found.push(message);
  }
  return found;
}
