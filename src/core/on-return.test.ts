/*
 * Checks that `keepTrying` listens for a return before it starts a load, so a return during the
 * load still counts after the failure.
 */
import { expect, test, vi } from 'vitest';
import { pause } from '../platform/browser/pause';
import { emitAppEvent } from './events';
import { keepTrying } from './on-return';

test('a load that fails only after the network has returned is tried again without waiting for the next return', async () => {
  vi.stubGlobal('window', new EventTarget());
  const failures: (() => void)[] = [];
  const load = vi.fn(() => new Promise<string>((_resolve, reject) => failures.push(() => reject(new Error('lost')))));
  const result = keepTrying(load);
  emitAppEvent('chat-app-online');
  failures[0]?.();
  await expect.poll(() => failures.length).toBe(2);

  // No return has come since the second attempt began, so this failure must wait for the next
  // event.
  failures[1]?.();
  await pause();
  expect(load).toHaveBeenCalledTimes(2);
  load.mockResolvedValue('there');
  emitAppEvent('chat-app-online');
  expect(await result).toBe('there');
});
