import type { MessagesPage } from '../../core/api/message-pages';
import { retryDelay } from '../../core/on-return';
import { compareMessageIds, newestMessageId, numericMessageId } from '../../core/text/ids';

const REQUEST_DELAY_MS = 150;

interface RecoverySource {
  canFetch: () => boolean;
  fetchPage: (cursor: string | null) => Promise<MessagesPage>;
  /** Shows a page. The cursor is null for the newest page. Returns false when nobody needs the messages before it. */
  takePage: (page: MessagesPage, cursor: string | null) => boolean;
}

interface HistoryRecovery {
  /** Starts a search for missed messages after a short pause. */
  request: () => void;
  stop: () => void;
}

/** Finds missed messages: reads pages back from the newest message until a known message appears. */
export function createHistoryRecovery({ canFetch, fetchPage, takePage }: RecoverySource): HistoryRecovery {
  /** No message is missing up to this one. */
  let knownId: string | null | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRequested = false;
  let isRunning = false;
  let isStopped = false;
  let failures = 0;

  const schedule = (delayMs: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => void run(), delayMs);
  };

  const request = () => {
    isRequested = true;
    if (!isRunning && !isStopped) schedule(REQUEST_DELAY_MS);
  };

  const run = async () => {
    if (isStopped || isRunning || !isRequested || !canFetch()) return;
    isRequested = false;
    isRunning = true;
    try {
      await recover();
      failures = 0;
    } catch {
      failures += 1;
      isRequested = true;
    }
    isRunning = false;
    if (isRequested && !isStopped) schedule(failures > 0 ? retryDelay(failures) : REQUEST_DELAY_MS);
  };

  const recover = async () => {
    const seen = new Set<string>();
    let newestId: string | null = null;
    for (let cursor: string | null = null; ;) {
      if (!canFetch()) throw new Error('The page was hidden or went offline');
      const page = await fetchPage(cursor);
      if (isStopped) return;
      knownId ??= page.newestKnownId;
      const isMoreNeeded = takePage(page, cursor);
      newestId ??= newestMessageId(page.messages);
      cursor = page.prevCursor;
      if (!isMoreNeeded || !knownId || !cursor || reaches(page, knownId)) break;
      if (seen.has(cursor)) throw new Error('The service repeated a cursor');
      seen.add(cursor);
    }
    if (newestId && (!knownId || compareMessageIds(newestId, knownId) > 0)) knownId = newestId;
  };

  const stop = () => {
    isStopped = true;
    clearTimeout(timer);
  };

  return { request, stop };
}

const reaches = ({ messages }: MessagesPage, knownId: string): boolean =>
  messages.some((message) => {
    const id = numericMessageId(message);
    return id !== null && compareMessageIds(id, knownId) <= 0;
  });
