/** Pages of messages from the service, remembered for a while because several screens ask for the same page. */

import { isRecent } from '../is-recent';
import { type Moment, moment } from '../moment';
import type { Message } from '../records/message';
import { findChat, withChangesSince } from '../stores/chat-store';
import { isNumericId } from '../text/ids';
import { asRecord, listIn } from '../text/values';
import { apiFetch } from './api-fetch';
import { chatPath } from './paths';
import { getPublicChatMessages, publicContextHandle } from './public-chats';
import { createReplyMemory } from './reply-memory';
import { readMessageList } from './read-messages';
import { readSocketFirst } from './socket-first';

export interface MessagesPage {
  /** Oldest first. */
  messages: Message[];
  /** The cursor of the next older page; null at the start of the history. */
  prevCursor: string | null;
  /** Missing on what this device has put together itself. */
  askedAt?: Moment;
  /** Only for the newest page of the open chat: the newest message that was known when it was asked for. */
  newestKnownId?: string | null;
  /** In private chats: whether the other person has ever written. */
  peerHasWritten?: boolean;
  /** Whether the period holds more messages than this page. */
  truncated?: boolean;
}

interface PageOptions {
  topicId?: string | null;
  /** Reads the comments of this channel post instead of the chat. */
  parentMessageId?: string | null;
}

const PAGE_MAX_AGE_MS = 60_000;
const CONTEXT_MAX_AGE_MS = 30_000;

const pages = createReplyMemory<MessagesPage>(PAGE_MAX_AGE_MS);
const contexts = createReplyMemory<MessagesPage>(CONTEXT_MAX_AGE_MS);
/** The last read of the newest page, by chat and topic. `at` is missing until the page has arrived. */
const newestPageReads = new Map<string, { at?: number }>();

/** The newest page, or the page before a cursor. Only the newest page is remembered. */
export async function getMessages(
  chatId: string,
  before?: string | null,
  { topicId }: Pick<PageOptions, 'topicId'> = {},
): Promise<MessagesPage> {
  const load = () => fetchMessagesPage(chatId, { before, topicId });
  return before
    ? pages.read(pageKey(chatId, topicId, before), load, false)
    : pages.read(pageKey(chatId, topicId), () => noteNewestPage(chatId, topicId, load));
}

/** A page from the service's database, read over HTTP, to find messages that this device has missed. */
export async function getMessageRecoveryPage(
  chatId: string,
  before?: string | null,
  options: PageOptions = {},
): Promise<MessagesPage> {
  const load = () => fetchMessagesPage(chatId, { ...options, before, httpOnly: true });
  if (before) return load();
  invalidateMessagesCache(chatId);
  return options.parentMessageId ? load() : noteNewestPage(chatId, options.topicId, load);
}

/** Whether the newest page was read a short time ago and no change is known since then. */
export function isMessagesPageFresh(
  chatId: string,
  before?: string | null,
  maxAgeMs = PAGE_MAX_AGE_MS,
  topicId?: string | null,
): boolean {
  const readAt = before ? undefined : newestPageReads.get(pageKey(chatId, topicId))?.at;
  return readAt !== undefined && isRecent(readAt, maxAgeMs);
}

/** Forgets the pages of a chat after a change in it. Without an id, forgets all pages. */
export function invalidateMessagesCache(chatId?: string | null): void {
  const keyStart = chatId ? `${chatId}:` : '';
  pages.forget(keyStart);
  contexts.forget(keyStart);
  for (const key of newestPageReads.keys()) if (key.startsWith(keyStart)) newestPageReads.delete(key);
}

/** Up to 1000 messages from the first to the last day, both included. Days are written "2025-03-01". */
export async function getMessagesByDateRange(chatId: string, firstDay: string, lastDay: string): Promise<MessagesPage> {
  const query = new URLSearchParams({
    from: readDay(firstDay).toISOString(),
    to: readDay(lastDay, 1).toISOString(),
    limit: '1000',
  });
  const page = await readMessages(`${messagesPath(chatId)}?${query}`, 1800);
  return { ...page, prevCursor: null, truncated: page.truncated ?? false };
}

/** The messages around one message. Public chats also show them to people who are no members. */
export async function getMessageContext(
  chatId: string,
  messageId: string,
  { topicId }: Pick<PageOptions, 'topicId'> = {},
): Promise<MessagesPage> {
  const chat = findChat(chatId);
  const handle = chat && publicContextHandle(chat);
  const key = [chatId, messageId, topicId ?? '', handle ? 'public' : 'member'].join(':');
  return contexts.read(key, async () => {
    if (handle) return getPublicChatMessages(handle, null, messageId);
    const query = new URLSearchParams({ around: messageId, limit: '41' });
    if (topicId) query.set('topicId', topicId);
    return readMessages(`${messagesPath(chatId)}?${query}`, 900);
  });
}

/** The newest pages of several chats in one request. Chats that the user may not read are missing from the result. */
export async function getMessagesBulk(chatIds: readonly string[]): Promise<Map<string, MessagesPage>> {
  const ids = [...new Set(chatIds.map(String))].filter(isNumericId);
  if (ids.length === 0) return new Map();

  const path = '/chats/messages/bulk';
  const body = { chatIds: ids.map(Number), limit: 50 };
  const askedAt = moment();
  return readSocketFirst({
    method: 'POST',
    path,
    body,
    timeoutMs: 600,
    overHttp: () => apiFetch(path, { method: 'POST', body: JSON.stringify(body) }),
    read: (reply) => {
      const replies = Object.entries(asRecord(asRecord(reply).chats));
      return new Map(replies.map(([chatId, page]) => [chatId, readPage({ messages: [], ...asRecord(page) }, askedAt)]));
    },
  });
}

/** Reads one page and does not remember it. */
export async function fetchMessagesPage(
  chatId: string,
  options: PageOptions & { before?: string | null; httpOnly?: boolean } = {},
): Promise<MessagesPage> {
  const { before, topicId, parentMessageId, httpOnly } = options;
  const query = new URLSearchParams({ limit: '50' });
  if (before) query.set('before', before);
  if (topicId) query.set('topicId', topicId);
  const path = `${parentMessageId ? commentsPath(parentMessageId) : messagesPath(chatId)}?${query}`;
  if (!httpOnly) return readMessages(path, 1200);
  const askedAt = moment();
  return readPage(await apiFetch(path, { cache: 'no-store' }), askedAt);
}

/** Notes when the newest page was read. If the pages are forgotten during the read, the note is lost with them. */
async function noteNewestPage(
  chatId: string,
  topicId: string | null | undefined,
  load: () => Promise<MessagesPage>,
): Promise<MessagesPage> {
  const read: { at?: number } = {};
  newestPageReads.set(pageKey(chatId, topicId), read);
  const page = await load();
  read.at = Date.now();
  return page;
}

function readMessages(path: string, timeoutMs: number): Promise<MessagesPage> {
  const askedAt = moment();
  return readSocketFirst({
    path,
    timeoutMs,
    overHttp: () => apiFetch(path, { cache: 'no-store' }),
    read: (reply) => readPage(reply, askedAt),
  });
}

/** Reads a page. Messages that were deleted after it was requested may still be in it. */
function readPage(reply: unknown, askedAt: Moment): MessagesPage {
  const record = asRecord(reply);
  return {
    messages: withChangesSince(askedAt, readMessageList(listIn(reply, 'messages', 'prevCursor', 'peerHasWritten'))),
    prevCursor: record.prevCursor ? String(record.prevCursor) : null,
    askedAt,
    ...(typeof record.peerHasWritten === 'boolean' && { peerHasWritten: record.peerHasWritten }),
    ...(record.truncated !== undefined && { truncated: Boolean(record.truncated) }),
  };
}

/** Local midnight of a day, or of the day that is `daysLater`. Any other date text is parsed as it is. */
function readDay(text: string, daysLater = 0): Date {
  const [, year, month, day] = /^(\d+)-(\d+)-(\d+)$/.exec(text) ?? [];
  return day ? new Date(Number(year), Number(month) - 1, Number(day) + daysLater) : new Date(text);
}

const pageKey = (chatId: string, topicId?: string | null, before = '') => `${chatId}:${before}:${topicId ?? ''}`;
const messagesPath = (chatId: string) => chatPath(chatId, 'messages');
const commentsPath = (postId: string) => `/messages/${encodeURIComponent(postId)}/comments`;
