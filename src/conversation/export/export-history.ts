import type { MessagesPage } from '../../core/api/message-pages';
import { moment } from '../../core/moment';
import type { Message } from '../../core/records/message';
import { withChangesSince } from '../../core/stores/chat-store';
import { compareMessageIds, isNumericId } from '../../core/text/ids';
import { localFormat } from '../../core/stores/date-formats';
import { fetchHistoryPage } from '../history/history-pages';
import { outlastOutages } from './outlast-outages';

interface ExportedHistory {
  /** Oldest first. */
  messages: Message[];
  /** Tells the user which messages are missing. Empty when there are all. */
  gap: string;
}

/**
 * Loads the history of a chat back to its beginning. When that fails on the way, the messages after it can still be
 * saved. Fails without the newest page.
 */
export async function fetchFullHistory(chatId: string, onProgress: (count: number) => void): Promise<ExportedHistory> {
  const askedAt = moment();
  const byId = new Map<string, Message>();
  const cursors = new Set<string>();
  const load = (cursor: string | null): Promise<MessagesPage> =>
    outlastOutages(() => fetchHistoryPage(chatId, cursor, null));
  let page: MessagesPage | null = await load(null);
  let isWhole = false;
  while (page) {
    for (const message of page.messages) if (!byId.has(message.id)) byId.set(message.id, message);
    onProgress(byId.size);
    const cursor: string | null = page.prevCursor;
    isWhole = !cursor;
    // A repeated cursor would load the same pages forever.
    if (!cursor || cursors.has(cursor)) break;
    cursors.add(cursor);
    page = await load(cursor).catch(() => null);
  }
  // A long history takes its time, in which others edit and delete.
  const messages = withChangesSince(askedAt, [...byId.values()]).sort(compareByTime);
  return { messages, gap: isWhole ? '' : describeGap(messages[0]) };
}

/** Names the first message that could be loaded. */
function describeGap(first: Message | undefined): string {
  const time = first ? timeOf(first) : 0;
  return time > 0 ? `Не загрузились сообщения до ${TIME.format(time)}.` : 'Не загрузились более ранние сообщения.';
}

const TIME = localFormat({ dateStyle: 'long', timeStyle: 'short' });

function compareByTime(a: Message, b: Message): number {
  const byTime = timeOf(a) - timeOf(b);
  if (byTime !== 0 || !isNumericId(a.id) || !isNumericId(b.id)) return byTime;
  return compareMessageIds(a.id, b.id);
}

const timeOf = ({ rawTime }: Message): number => Date.parse(rawTime ?? '') || 0;
