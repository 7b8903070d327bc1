/*
 * Checks how fetchFullHistory walks a chat backwards page by page and what it reports when the
 * walk breaks off. The page loader is mocked with a chat of 1000 one-message pages, and single
 * tests replace the answer for cursor 980, when messages 1000 to 981 are already collected. The
 * chat store and the retry logic stay real, so edits and outages take their normal path.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '../../core/api/api-errors';
import type { Message } from '../../core/records/message';
import { useChatStore } from '../../core/stores/chat-store';
import { fetchHistoryPage } from '../history/history-pages';
import { fetchFullHistory } from './export-history';

vi.mock('../history/history-pages', () => ({ fetchHistoryPage: vi.fn() }));

/** Pages with one message each. The cursor is the number of the page before. */
const pageOf = (_chatId: string, cursor: string | null) => {
  // Without a cursor the newest page is meant, number 1000. It points to 999, and page 1 ends the
  // chain with null.
  const number = Number(cursor ?? 1000);
  const rawTime = new Date(Date.UTC(2025, 2, 7) + number * 60_000).toISOString();
  const messages = [{ id: String(number), rawTime } as Message];
  return Promise.resolve({ messages, prevCursor: number > 1 ? String(number - 1) : null });
};

// The void matters: mockImplementation returns the mock, and Vitest would call a function returned
// from beforeEach as a cleanup.
beforeEach(() => void vi.mocked(fetchHistoryPage).mockReset().mockImplementation(pageOf));

test('a long history is exported back to its first message', async () => {
  const { messages, gap } = await fetchFullHistory('7', () => undefined);
  expect([messages.length, messages[0]?.id, gap]).toEqual([1000, '1', '']);
});

test('a service that restarts meanwhile delays the export, but leaves nothing out', async () => {
  vi.useFakeTimers();
  const restart = [502, 503, 429].map((status) => new ApiError('Сбой', status));
  vi.mocked(fetchHistoryPage).mockImplementation((chatId, cursor) => {
    // Once the three errors are used up, shift gives undefined and the fourth try gets the page.
    const error = cursor === '980' && restart.shift();
    return error ? Promise.reject(error) : pageOf(chatId, cursor);
  });
  const history = fetchFullHistory('7', () => undefined);
  // The retries wait on fake timers, so awaiting the history before running them would hang.
  await vi.runAllTimersAsync();
  expect(await history).toMatchObject({ messages: { length: 1000 }, gap: '' });
  vi.useRealTimers();
});

test('what others delete and edit meanwhile is neither exported nor found as it was', async () => {
  const { removeMessage, replaceMessage } = useChatStore.getState();
  vi.mocked(fetchHistoryPage).mockImplementation(async (chatId, cursor) => {
    if (cursor === '980') {
      removeMessage('7', '990');
      replaceMessage('7', '991', { id: '991', text: 'Иначе', editedAt: '2025-03-08' } as Message);
    }
    return pageOf(chatId, cursor);
  });
  const { messages } = await fetchFullHistory('7', () => undefined);
  // Without 990, index 988 holds 989 and index 989 holds 991.
  expect(messages.slice(988, 990)).toMatchObject([{ id: '989' }, { id: '991', text: 'Иначе' }]);
});

test.each([
  ['fails', () => Promise.reject(new ApiError('Сбой', 403))],
  ['repeats itself', () => pageOf('7', '990')],
])('when a page %s, the export says what is missing', async (_case, answer) => {
  vi.mocked(fetchHistoryPage).mockImplementation((chatId, cursor) =>
    cursor === '980' ? answer() : pageOf(chatId, cursor),
  );
  const { messages, gap } = await fetchFullHistory('7', () => undefined);
  expect(messages[0]?.id).toBe('981');
  expect(gap).toMatch(/^Не загрузились сообщения до 7 марта 2025 г\./);
});

test('without the newest page, the export fails', async () => {
  vi.mocked(fetchHistoryPage).mockRejectedValue(new ApiError('Сбой', 403));
  await expect(fetchFullHistory('7', () => undefined)).rejects.toThrow('Сбой');
});
