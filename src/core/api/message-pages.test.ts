import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isSocketConnected } from '../connection/socket';
import { useChatStore } from '../stores/chat-store';
import { apiFetch } from './api-fetch';
import {
  getMessageContext,
  getMessageRecoveryPage,
  getMessages,
  getMessagesBulk,
  getMessagesByDateRange,
  invalidateMessagesCache,
  isMessagesPageFresh,
} from './message-pages';
import { readMessage } from './read-messages';
import { socketApiRequest } from './socket-request';

vi.mock('./api-fetch', () => ({ apiFetch: vi.fn() }));
vi.mock('./socket-request', () => ({ socketApiRequest: vi.fn() }));
vi.mock('../connection/socket', () => ({ isSocketConnected: vi.fn(() => false) }));

const overHttp = vi.mocked(apiFetch);
const overSocket = vi.mocked(socketApiRequest);
const paths = () => overHttp.mock.calls.map(([path]) => path);

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  invalidateMessagesCache();
  overHttp.mockResolvedValue({ messages: [{ id: 1, body: 'да' }], prevCursor: 'older' });
});
afterEach(() => void vi.useRealTimers());

test('the newest page is read once a minute, older pages every time', async () => {
  const [page] = await Promise.all([getMessages('7'), getMessages('7')]);
  expect(page).toMatchObject({ messages: [{ id: '1', text: 'да' }], prevCursor: 'older' });
  await getMessages('7');
  expect(paths()).toEqual(['/chats/7/messages?limit=50']);

  await getMessages('7', 'older');
  await getMessages('7', 'older', { topicId: '3' });
  vi.advanceTimersByTime(60_000);
  await getMessages('7');
  expect(paths().slice(1)).toEqual([
    '/chats/7/messages?limit=50&before=older',
    '/chats/7/messages?limit=50&before=older&topicId=3',
    '/chats/7/messages?limit=50',
  ]);
});

test('a page counts as fresh after every kind of read, until something changes', async () => {
  expect(isMessagesPageFresh('7')).toBe(false);
  await getMessageRecoveryPage('7');
  vi.advanceTimersByTime(59_000);
  expect([isMessagesPageFresh('7'), isMessagesPageFresh('7', null, 10_000)]).toEqual([true, false]);
  expect([isMessagesPageFresh('7', 'older'), isMessagesPageFresh('7', null, 60_000, '3')]).toEqual([false, false]);

  const reading = getMessages('7');
  invalidateMessagesCache('7');
  await reading;
  expect(isMessagesPageFresh('7')).toBe(false);
});

test('a change also drops the remembered surroundings of a message', async () => {
  await getMessageContext('7', '5');
  await getMessageContext('7', '5');
  invalidateMessagesCache('7');
  await getMessageContext('7', '5', { topicId: '3' });
  expect(paths()).toEqual(['/chats/7/messages?around=5&limit=41', '/chats/7/messages?around=5&limit=41&topicId=3']);
});

test('HTTP replaces a slow or confused socket, and an error page is no empty history', async () => {
  vi.mocked(isSocketConnected).mockReturnValue(true);
  overSocket.mockRejectedValueOnce(new Error('Socket API timeout'));
  overSocket.mockResolvedValueOnce({ ok: 'but no messages' });
  expect([await getMessages('7'), await getMessages('8')]).toMatchObject([
    { prevCursor: 'older' },
    { prevCursor: 'older' },
  ]);
  expect(overSocket.mock.calls[0]?.[0]).toMatchObject({ path: '/chats/7/messages?limit=50', timeoutMs: 1200 });

  overHttp.mockResolvedValue({});
  await expect(getMessageRecoveryPage('7')).rejects.toThrow('Не удалось загрузить сообщения');
  expect(overSocket).toHaveBeenCalledTimes(2);
  vi.mocked(isSocketConnected).mockReturnValue(false);
});

test('an empty chat has null in place of its messages, or only the other fields of a page', async () => {
  for (const page of [{ messages: null }, { prevCursor: null }, { peerHasWritten: false }]) {
    overHttp.mockResolvedValue(page);
    expect(await getMessageRecoveryPage('7')).toMatchObject({ messages: [], prevCursor: null });
  }
  overHttp.mockResolvedValue({ chats: { 5: { messages: [{ id: 9 }] }, 6: { messages: null } } });
  expect((await getMessagesBulk(['5', '6'])).get('6')).toMatchObject({ messages: [] });
});

test('a period lasts from midnight of the first day to midnight after the last day', async () => {
  await getMessagesByDateRange('7', '2025-03-30', '2025-03-30');
  const query = new URLSearchParams(paths()[0]?.split('?')[1]);
  const bounds = [new Date(2025, 2, 30), new Date(2025, 2, 31)].map((day) => day.toISOString());
  expect([query.get('from'), query.get('to')]).toEqual(bounds);
  await expect(getMessagesByDateRange('7', 'вчера', 'сегодня')).rejects.toThrow(RangeError);
});

test('many chats share one request, which leaves out chats that the service does not know yet', async () => {
  overHttp.mockResolvedValue({ chats: { 5: { messages: [{ id: 9 }], prevCursor: 4 }, 6: {} } });
  const pages = await getMessagesBulk(['5', '5', '', 'peer:3', '6']);
  expect(JSON.parse(String(overHttp.mock.calls[0]?.[1]?.body))).toEqual({ chatIds: [5, 6], limit: 50 });
  expect([...pages]).toMatchObject([
    ['5', { messages: [{ id: '9' }], prevCursor: '4' }],
    ['6', { messages: [], prevCursor: null }],
  ]);
  expect(await getMessagesBulk(['peer:3'])).toEqual(new Map());
  expect(overHttp).toHaveBeenCalledOnce();
});

test('a page knows which messages were edited or deleted while it was loading', async () => {
  overHttp.mockResolvedValue({ messages: [{ id: 21, body: 'Было' }, { id: 22 }] });
  const reading = getMessages('8');
  useChatStore.getState().replaceMessage('8', '21', readMessage({ id: 21, body: 'Стало', editedAt: '2026-05-01' }));
  useChatStore.getState().removeMessage('8', '22');
  expect((await reading).messages.map(({ id, text }) => [id, text])).toEqual([['21', 'Стало']]);
});
