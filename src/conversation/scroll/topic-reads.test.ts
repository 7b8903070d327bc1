/*
 * Checks how far a group counts as read when its topics are read separately. A reading holds the
 * new mark, or null when it cannot move, and the number left unread. The first tests compute it
 * directly from a chat; the later ones run a reader that takes its chat from the store, loads
 * pages through a mocked request and reports readings to a callback.
 */
import { expect, test, vi } from 'vitest';
import { getMessages } from '../../core/api/message-pages';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { useChatStore } from '../../core/stores/chat-store';
import { pause } from '../../platform/browser/pause';
import { stubLocalStorage } from '../../platform/testing/memory-local-storage';
import { createTopicReader, findReading, type Reading } from './topic-reads';

vi.mock('../../core/api/message-pages', () => ({ getMessages: vi.fn(), invalidateMessagesCache: vi.fn() }));
vi.mock('../../core/realtime/message-events', () => ({ isAnnounced: (id: string) => id === '11' }));
/**
 * Vitest moves vi.mock above the imports, so a mock that a factory uses must be created in
 * vi.hoisted to exist by then.
 */
const { recountChats } = vi.hoisted(() => ({ recountChats: vi.fn() }));
vi.mock('../../core/realtime/chat-list-loader', () => ({
  // The list counts as fresh until the first recount. Calls left from an earlier test would make
  // it stale from the start.
  hasFreshChats: () => recountChats.mock.calls.length === 0,
  freshChats: async () => {},
  recountChats,
}));

const message = (id: string, topicId: string) => ({ id, topicId, from: 'them' }) as Message;
const chat = {
  unread: 4,
  lastReadMessageId: 10,
  lastMessageId: '14',
  messages: [message('10', 'pears'), message('11', 'apples'), message('12', 'pears'), message('13', 'apples')],
};

// With only "apples" seen, the mark passes 11 and stops before 12 from "pears". Message 13 lies
// beyond the mark but is not counted, so 1 is left. With only "pears" seen, 11 blocks the mark,
// and 11 and 13 are left.
test.each([
  ['up to the first message of a topic that the user has not opened', ['apples'], { mark: '11', unread: 1 }],
  ['as a whole after all topics', ['apples', 'pears'], { mark: '13', unread: 0 }],
  ['no further when the oldest unread message is unseen', ['pears'], { mark: null, unread: 2 }],
])('a group is read %s', (_case, topics, reading) =>
  expect(findReading(chat, ({ topicId }) => topics.includes(topicId ?? ''))).toEqual(reading),
);

test('without unread messages, the mark follows the last message', () =>
  expect(findReading({ ...chat, unread: 0 }, () => false)).toEqual({ mark: '14', unread: 0 }));

// No loaded message is newer than 13, so the single unread count belongs to none of them and drops
// to 0.
test('a group that is only marked as unread is read with any of its topics', () =>
  expect(findReading({ ...chat, unread: 1, lastReadMessageId: 13 }, () => false)).toEqual({ mark: '13', unread: 0 }));

/** Reads "apples" up to a message. Its group has this many unread messages, all of them from "apples" but these. */
async function readApples(count: number, { pears, seenId = count }: { pears: number[]; seenId?: number }) {
  stubLocalStorage();
  const sent = Array.from({ length: count }, (_, index) =>
    message(String(index + 1), pears.includes(index + 1) ? 'pears' : 'apples'),
  );
  // Serves pages of 50 from the newest back, with a position as cursor. Of 700 messages, the first
  // page has 651 to 700 and the cursor 650, which then gives 601 to 650.
  vi.mocked(getMessages).mockImplementation(async (_chatId, before) => {
    const end = Number(before ?? count);
    return { messages: sent.slice(Math.max(0, end - 50), end), prevCursor: end > 50 ? String(end - 50) : null };
  });
  useChatStore.setState({ chats: [{ id: '7', unread: count, messages: [] } as unknown as Chat] });
  const readings: Reading[] = [];
  const see = createTopicReader('7', { id: 'apples', needsReader: () => true }, (reading) => readings.push(reading));
  see(String(seenId));
  // Waiting for a request keeps the case that expects no readings from passing before the reader
  // has begun to load.
  await vi.waitFor(() => expect(getMessages).toHaveBeenCalled());
  await pause();
  return readings;
}

// In the first row, message 1 from "pears" is reached and holds the mark at null. In the second it
// is too old, so the mark moves to 1399, just before the unread 1400.
test.each([
  ['leaves the other topics unread', 700, { pears: [1, 650] }, [{ mark: null, unread: 2 }]],
  ['reads with it what is too old to be loaded', 1500, { pears: [1, 1400] }, [{ mark: '1399', unread: 1 }]],
  ['reads nothing new when only old messages were seen', 1500, { pears: [], seenId: 20 }, []],
])('in a group with hundreds of unread messages, a topic %s', async (_case, count, seen, readings) =>
  expect(await readApples(count, seen)).toEqual(readings),
);

test.each([
  ['a page brings a message', 'them'],
  ['the user has sent one', 'me'],
] as const)('when %s of which no event has told, the service counts again what is unread', async (_case, from) => {
  stubLocalStorage();
  recountChats.mockReset();
  const messages = [message('11', 'apples')];
  const known = { id: '7', unread: 0, lastReadMessageId: 10, lastMessageId: '11' } as Chat;
  useChatStore.setState({ chats: [{ ...known, messages }] });
  const readings: Reading[] = [];
  const see = createTopicReader('7', { id: 'apples', needsReader: () => true }, (reading) => readings.push(reading));
  see('11');
  // This reading arrives synchronously. Taking it out with splice leaves the array empty for the
  // checks below.
  expect(readings.splice(0)).toEqual([{ mark: '11', unread: 0 }]);

  // Message 12 belongs to another topic, and is not on the page.
  messages.push({ ...message('13', 'apples'), from });
  // Message 12 comes only with this answer, since the array that the store shares has 11 and 13.
  vi.mocked(getMessages).mockResolvedValue({ messages: [...messages, message('12', 'pears')], prevCursor: null });
  recountChats.mockImplementation(() => useChatStore.setState({ chats: [{ ...known, unread: 3, messages }] }));
  see('13');
  expect(readings).toEqual([]);
  // Message 12 holds the mark at 11 and is the 1 left unread, although the recount says 3.
  await expect.poll(() => readings).toEqual([{ mark: '11', unread: 1 }]);
});
