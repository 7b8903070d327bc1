/*
 * Counts the polls of `startBurstPoll` on fake timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pause } from '../platform/browser/pause';
import { startBurstPoll } from './burst-poll';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
});
afterEach(() => void vi.useRealTimers());

test('each return to the app starts four polls, one at a time, until they are stopped', async () => {
  const poll = vi.fn().mockRejectedValueOnce(new Error('not yet')).mockResolvedValue(undefined);
  const stop = startBurstPoll(poll);
  // Polls fall at 0, 250, 900 and 1800 ms. The first one fails without ending the burst.
  await vi.advanceTimersByTimeAsync(1800);
  expect(poll).toHaveBeenCalledTimes(4);

  // This poll lasts until 1000 ms, so those at 250 and 900 are skipped: 4 + 2 = 6.
  poll.mockReturnValueOnce(pause(1000));
  window.dispatchEvent(new Event('chat-app-resume'));
  await vi.advanceTimersByTimeAsync(1800);
  expect(poll).toHaveBeenCalledTimes(6);

  window.dispatchEvent(new Event('focus'));
  // Cancels the burst just begun, before its first timer fires.
  stop();
  window.dispatchEvent(new Event('focus'));
  await vi.advanceTimersByTimeAsync(1800);
  expect(poll).toHaveBeenCalledTimes(6);
});
