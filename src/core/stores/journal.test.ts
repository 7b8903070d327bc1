/*
 * Tests the shared journal through the stores built on it: what is kept, masked, written to
 * storage and loaded again. Storage is a map with an adjustable size limit, and time is faked so
 * that delayed writes can be triggered. Stores load their entries when their module is imported,
 * so each test prepares storage first and imports afterwards.
 */
import { beforeEach, expect, it, vi } from 'vitest';

let stored: Map<string, string>;
/**
 * The longest text, in characters, that one `setItem` call accepts.
 */
let room: number;

beforeEach(() => {
  vi.resetModules(); // A new page reads the stored journals.
  vi.useFakeTimers();
  stored = new Map();
  room = Infinity;
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => {
      // Thrown before the map changes, so a refused write leaves the former value in place.
      if (value.length > room) throw new Error('QuotaExceededError');
      stored.set(key, value);
    },
  });
});

const openSocketJournal = async () => (await import('./ws-log')).useWsLog;
const openErrorJournal = async () => (await import('./error-log')).useErrorLogStore;

it('keeps only failures while the journal is off, with a readable reason', async () => {
  const journal = await openSocketJournal();
  // Not a failure, so it leaves no trace while the journal is off.
  journal.getState().push({ dir: '↓ in', event: 'message:new', payload: { id: 1 } });
  journal.getState().push({
    dir: '✗ err',
    event: 'api:request → POST /chats/5/messages',
    payload: { status: 403, message: 'Нет доступа, Bearer abc' },
  });
  expect(journal.getState().entries).toMatchObject([
    { payload: { status: 403, message: 'Нет доступа, Bearer [redacted]' } },
  ]);
});

it('continues after a reload, with the latest entries and higher numbers', async () => {
  const journal = await openSocketJournal();
  journal.getState().setEnabled(true);
  // Makes 1001 entries, one more than the journal keeps, so the one with `chatId` 0 falls out.
  for (let chatId = 0; chatId <= 1000; chatId += 1)
    journal.getState().push({ dir: '↓ in', event: 'chat', payload: { chatId } });
  // Lets the delayed write run. The reset that follows would otherwise find these entries missing
  // from storage.
  vi.advanceTimersByTime(1500);

  vi.resetModules();
  const reopened = await openSocketJournal();
  expect(reopened.getState().enabled).toBe(true);
  expect(reopened.getState().entries).toHaveLength(1000);
  reopened.getState().push({ dir: '↓ in', event: 'next', payload: null });
  // Numbering goes on from the highest stored id, 1001, so ids stay unique across reloads.
  expect(
    reopened
      .getState()
      .entries.slice(0, 2)
      .map(({ id }) => id),
  ).toEqual([1002, 1001]);
});

it('stores as many of the newest entries as the browser has room for', async () => {
  const journal = await openErrorJournal();
  journal.getState().push({ message: 'first' });
  // Room for three entries of about this size. The fourth and fifth no longer fit, so the oldest
  // must go.
  room = (stored.get('chat:error-log') ?? '').length * 3;
  for (const message of ['two', 'three', 'four', 'five']) journal.getState().push({ message });

  const messages = JSON.parse(stored.get('chat:error-log') ?? '').map((entry: { message: string }) => entry.message);
  expect(messages).toEqual(['five', 'four', 'three']);
  // Only the stored copy is shortened. The list in memory keeps all five.
  expect(journal.getState().entries).toHaveLength(5);
});

it('masks the entries of older versions', async () => {
  // `headers` is no field of the journal, and the token sits in the address. Both must be dealt
  // with on loading, since this entry never went through `push`.
  stored.set('chat:fetch-log', JSON.stringify([{ id: 7, url: '/api/chat/me?token=abc', status: 500, headers: {} }]));
  const { useFetchLog } = await import('./fetch-log');
  const [entry] = useFetchLog.getState().entries;
  expect(entry).toMatchObject({ id: 7, url: '/api/chat/me?token=%5Bredacted%5D', status: 500 });
  expect(entry).not.toHaveProperty('headers');
});

it('keeps no messages, no codes, and no entries of the previous account', async () => {
  const { useFetchLog } = await import('./fetch-log');
  // Imported from the same fresh set of modules as the journal, so it runs the handlers that the
  // journal registered.
  const { runAccountResetHandlers } = await import('../session');
  // The 403 makes this a failure, so it is kept although the journal is off. It also marks the
  // reply as a refusal, whose "message" stays readable, while the "body" of the request is
  // omitted. "code" is judged by its value too: the digits are masked, "FORBIDDEN" is not.
  useFetchLog.getState().push({
    transport: 'fetch',
    method: 'POST',
    url: '/api/chat/chats/5/messages',
    status: 403,
    ok: false,
    duration: 12,
    requestBody: '{"body":"Привет","code":"482913","chatId":5}',
    responseBody: { message: 'Нет доступа', code: 'FORBIDDEN' },
  });
  expect(useFetchLog.getState().entries).toMatchObject([
    {
      requestBody: '{"body":"[message body omitted]","code":"[redacted]","chatId":5}',
      responseBody: '{"message":"Нет доступа","code":"FORBIDDEN"}',
    },
  ]);
  await runAccountResetHandlers('1');
  expect(useFetchLog.getState().entries).toEqual([]);
  // The stored copy must be emptied too, or the next page would load the old entries.
  expect(stored.get('chat:fetch-log')).toBe('[]');
});

// The first text is cut-off JSON. The others parse, but hold no list or no usable entry.
it.each(['{"entries":', '{}', '[null]', '[{"message":5}]'])('starts empty when the stored text is %s', async (text) => {
  stored.set('chat:error-log', text);
  expect((await openErrorJournal()).getState().entries).toEqual([]);
});
