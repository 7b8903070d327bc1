/*
 * Runs the search for missed messages on fake time, against a small service whose message ids are
 * plain numbers. The tests change the service between requests, let time pass and compare the
 * cursors that were asked for, where null means the newest page. A wait hands over these cursors
 * and empties the list, so its result covers only the time since the wait before it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Message } from '../../core/records/message';
import { createHistoryRecovery } from './history-recovery';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The service has pages of ten messages. Message 100 is the newest one at first. */
function open({ knownId = '100', repeatsCursor = false } = {}) {
  const service = { newest: 100, isDown: false, isVisible: true };
  const asked: (string | null)[] = [];
  const recovery = createHistoryRecovery({
    canFetch: () => service.isVisible,
    fetchPage: async (cursor) => {
      asked.push(cursor);
      if (service.isDown) throw new Error('No network');
      const to = cursor ? Number(cursor) - 1 : service.newest;
      const messages = Array.from({ length: 10 }, (_, index) => ({ id: String(to - 9 + index) }) as Message);
      return { messages, prevCursor: repeatsCursor ? '91' : String(to - 9), newestKnownId: knownId };
    },
    takePage: () => true,
  });
  const wait = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return asked.splice(0);
  };
  return { service, recovery, wait };
}

test('one page is enough when nothing was missed, and a long absence takes pages back to the known messages', async () => {
  const { service, recovery, wait } = open();
  recovery.request();
  recovery.request();
  expect([await wait(149), await wait(1)]).toEqual([[], [null]]);
  service.newest = 125;
  recovery.request();
  // The pages hold 116 to 125, 106 to 115 and 96 to 105. Only the third reaches the known message
  // 100. From then on 125 is known, so the next request needs one page.
  expect(await wait(150)).toEqual([null, '116', '106']);
  recovery.request();
  expect(await wait(150)).toEqual([null]);
});

test('a failed run is repeated, soon at first and then less and less often', async () => {
  const { service, recovery, wait } = open();
  service.isDown = true;
  recovery.request();
  expect(await wait(150)).toEqual([null]);
  for (const delay of [2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    expect([await wait(delay - 1), await wait(1)]).toEqual([[], [null]]);
  }
  service.isDown = false;
  expect(await wait(30_000)).toEqual([null]);
  expect(await wait(60_000)).toEqual([]);
});

test('a repeated cursor ends the run', async () => {
  const { recovery, wait } = open({ knownId: '5', repeatsCursor: true });
  recovery.request();
  // Message 5 is never reached, and the second 91 counts as a failure. So the run starts over from
  // the newest page after 2 seconds.
  expect(await wait(150)).toEqual([null, '91']);
  expect(await wait(2000)).toEqual([null, '91']);
});

test('a hidden page waits for a request after it is visible again, and a closed chat stays silent', async () => {
  const { service, recovery, wait } = open();
  service.isVisible = false;
  recovery.request();
  // The timer fires once while the page is hidden, and that plans no other attempt.
  expect(await wait(60_000)).toEqual([]);
  service.isVisible = true;
  recovery.request();
  expect(await wait(150)).toEqual([null]);
  recovery.request();
  recovery.stop();
  expect(await wait(60_000)).toEqual([]);
});
