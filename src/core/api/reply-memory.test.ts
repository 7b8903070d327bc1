/*
 * Checks how long answers are shared and kept, on a fake clock that also sets their age. Loads
 * from `countLoads` answer with their number after 100 ms, so a result tells which request it came
 * from.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createReplyMemory } from './reply-memory';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function countLoads() {
  let count = 0;
  const load = () => new Promise<number>((resolve) => setTimeout(resolve, 100, (count += 1)));
  return { load, memory: createReplyMemory<number>(60_000) };
}

test('callers of the same moment share a request, later callers get its answer until it is too old', async () => {
  const { load, memory } = countLoads();
  const first = [memory.read('7:', load), memory.read('7:', load)];
  await vi.advanceTimersByTimeAsync(100);
  expect(await Promise.all(first)).toEqual([1, 1]);

  // Counted from its arrival, the answer is now 59,999 ms old. One millisecond more reaches the
  // limit, and the next read loads again.
  await vi.advanceTimersByTimeAsync(59_999);
  expect(await memory.read('7:', load)).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  const late = memory.read('7:', load);
  await vi.advanceTimersByTimeAsync(100);
  expect(await late).toBe(2);
});

test('an answer is not kept if its chat changed before it arrived', async () => {
  const { load, memory } = countLoads();
  const before = memory.read('7:', load);
  const otherChat = memory.read('70:', load);
  // The colon keeps `70:` out of this. The first request still answers its caller with 1, but is
  // no longer the one in `running`, so its answer is not stored.
  memory.forget('7:');
  const after = memory.read('7:', load);
  await vi.advanceTimersByTimeAsync(100);
  expect(await Promise.all([before, otherChat, after])).toEqual([1, 2, 3]);
  // The clock stands still here, so only remembered answers can arrive.
  expect(await Promise.all([memory.read('7:', load), memory.read('70:', load)])).toEqual([3, 2]);
});

test('a failure reaches every waiting caller and is forgotten', async () => {
  const { load, memory } = countLoads();
  const fail = vi.fn(() => Promise.reject(new Error('offline')));
  const results = await Promise.allSettled([memory.read('7:', fail), memory.read('7:', fail)]);
  expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(fail).toHaveBeenCalledOnce();

  // The failed request has left `running`, so this read starts a new one.
  const retry = memory.read('7:', load);
  await vi.advanceTimersByTimeAsync(100);
  expect(await retry).toBe(1);
});
