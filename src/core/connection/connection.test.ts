/*
 * Checks, with fake timers and a loader that fails once, that a connection recovers from a failed
 * load and connects the socket it gets later.
 */
import type { Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConnection } from './connection';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('connects after its code has loaded, also when a request was the first to need it', async () => {
  const socket = { connected: false, active: false, on: vi.fn(), connect: vi.fn() };
  const load = vi
    .fn<() => Promise<Socket>>()
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValue(socket as unknown as Socket);
  const connection = createConnection(load);
  const request = connection.timeout(1000).emitWithAck('api:request');
  connection.open();
  await expect(request).rejects.toThrow('Failed to fetch');
  expect(socket.connect).not.toHaveBeenCalled();
  // The failed load has started a retry timer of 3000 ms. Because `open` has marked the connection
  // as wanted, the timer loads again, and the new socket connects.
  await vi.advanceTimersByTimeAsync(3000);
  expect(load).toHaveBeenCalledTimes(2);
  expect(socket.connect).toHaveBeenCalledTimes(1);
});
