/*
 * Checks when `checkServerReachable` sends a request and what it notes in the store, with `fetch`,
 * the browser's network flag and the socket replaced. The module remembers its last check across
 * both tests, so the second test forces its checks.
 */
import { expect, it, vi } from 'vitest';
import { useRealtimeStore } from '../stores/realtime-store';
import { isAppOnline } from './online';
import { checkServerReachable } from './reachability';

const line = vi.hoisted(() => ({ connected: false }));
vi.mock('../connection/socket', () => ({ isSocketConnected: () => line.connected }));

it('asks the service one request at a time, only as often as needed, and never without a network', async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', { onLine: true });
  const probe = vi.fn(async () => new Response('{}'));
  vi.stubGlobal('fetch', probe);

  // The second call is forced, yet joins the running request, because `probe` is looked at before
  // `force`.
  expect(await Promise.all([checkServerReachable(), checkServerReachable(true)])).toEqual([true, true]);
  expect(await checkServerReachable()).toBe(true);
  expect(probe).toHaveBeenCalledTimes(1);

  // After exactly 30 s, the remembered answer no longer counts.
  vi.advanceTimersByTime(30_000);
  probe.mockResolvedValue(new Response('', { status: 502 }));
  expect(await checkServerReachable()).toBe(false);
  expect([isAppOnline(), useRealtimeStore.getState().serverReachable]).toEqual([false, false]);

  vi.stubGlobal('navigator', { onLine: false });
  expect(await checkServerReachable(true)).toBe(false);
  // Still two: without a network, even a forced check sends nothing.
  expect(probe).toHaveBeenCalledTimes(2);
});

it('believes an offline browser unless the socket is connected and the service answers', async () => {
  const probe = vi.fn(async () => new Response('{}'));
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', { onLine: false });
  vi.stubGlobal('fetch', probe);
  const look = async () => [await checkServerReachable(true), useRealtimeStore.getState().hasNetwork];
  line.connected = true;
  expect(await look()).toEqual([true, true]);
  probe.mockRejectedValue(new TypeError('Failed to fetch'));
  // The connected socket allowed the request, but `hasNetwork` also needs an answer or a browser
  // that is online.
  expect(await look()).toEqual([false, false]);
  line.connected = false;
  expect(await look()).toEqual([false, false]);
  expect(probe).toHaveBeenCalledTimes(2);
});
