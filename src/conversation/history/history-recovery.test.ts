import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Message } from '../../core/records/message';
import { createHistoryRecovery } from './history-recovery';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Pages of ten messages, of which message 100 is the newest at first. */
function open({ knownId = '100', repeatsCursor = false } = {}) {
  const service = { newest: 100, isDown: false, isVisible: true };
  const asked: (string | null)[] = [];
  const recovery = createHistoryRecovery({
    newestKnownId: () => knownId,
    canFetch: () => service.isVisible,
    fetchPage: async (cursor) => {
      asked.push(cursor);
      if (service.isDown) throw new Error('No network');
      const to = cursor ? Number(cursor) - 1 : service.newest;
      const messages = Array.from({ length: 10 }, (_, index) => ({ id: String(to - 9 + index) }) as Message);
      return { messages, prevCursor: repeatsCursor ? '91' : String(to - 9) };
    },
    takePage: () => {},
  });
  const wait = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return asked.splice(0);
  };
  return { service, recovery, wait };
}

test('nothing missed takes one page, a long absence as many as it takes to meet what is known', async () => {
  const { service, recovery, wait } = open();
  recovery.request();
  recovery.request();
  expect([await wait(149), await wait(1)]).toEqual([[], [null]]);
  service.newest = 125;
  recovery.request();
  expect(await wait(150)).toEqual([null, '116', '106']);
  recovery.request();
  expect(await wait(150)).toEqual([null]);
});

test('a failed run is repeated, at first soon and then less and less often', async () => {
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

test('a repeated cursor ends the run instead of running in circles', async () => {
  const { recovery, wait } = open({ knownId: '5', repeatsCursor: true });
  recovery.request();
  expect(await wait(150)).toEqual([null, '91']);
  expect(await wait(2000)).toEqual([null, '91']);
});

test('a hidden page waits until somebody asks while it is seen, and a left chat for ever', async () => {
  const { service, recovery, wait } = open();
  service.isVisible = false;
  recovery.request();
  expect(await wait(60_000)).toEqual([]);
  service.isVisible = true;
  recovery.request();
  expect(await wait(150)).toEqual([null]);
  recovery.request();
  recovery.stop();
  expect(await wait(60_000)).toEqual([]);
});
