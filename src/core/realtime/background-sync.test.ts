/*
 * Runs the real scheduling of `startBackgroundSync` on fake timers, with the socket, the token and
 * the browser's globals replaced. Each catch-up leaves its traces in `steps`: the chat list first,
 * then the handlers, and last the reason from the closing event. The tests move the clock past the
 * delays and compare the order or the number of runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pause } from '../../platform/browser/pause';
import { onBackgroundSync, startBackgroundSync } from './background-sync';
import { setAppActive } from '../connection/foreground';

/**
 * Vitest moves `vi.mock` above the imports, so the state that the mock reads is hoisted too.
 */
const line = vi.hoisted(() => ({ connected: true }));
vi.mock('../connection/socket', () => ({ connectSocket: vi.fn(), isSocketConnected: () => line.connected }));
vi.mock('../account/auth-token', () => ({ syncTokenFromCookie: vi.fn() }));

const page = Object.assign(new EventTarget(), { visibilityState: 'visible', hasFocus: () => true });
const browser = { onLine: true };
const refreshChats = vi.fn(async () => {});
let steps: string[];
let stop: () => void;

// Timers and globals must be replaced before `startBackgroundSync`, which sets its timers and
// listeners at once.
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', page);
  vi.stubGlobal('navigator', browser);
  browser.onLine = true;
  line.connected = true;
  setAppActive(true);
  steps = [];
  refreshChats.mockReset().mockImplementation(async () => void steps.push('chats'));
  window.addEventListener('chat-background-sync', (event) => steps.push((event as CustomEvent).detail.reason));
  stop = startBackgroundSync(() => ({ enabled: true, activeChatId: '7', refreshChats }));
});
// `page` is shared by all tests, so a sync left running would keep its listener there.
afterEach(() => {
  stop();
  vi.useRealTimers();
});

const happens = (name: string, waitMs: number) => {
  window.dispatchEvent(new Event(name));
  return vi.advanceTimersByTimeAsync(waitMs);
};

test('the start, a return and a new connection each lead to one catch-up', async () => {
  const forget = onBackgroundSync(async () => void steps.push('outbox'));
  await vi.advanceTimersByTimeAsync(1200);
  expect(steps).toEqual(['chats', 'outbox', 'startup']);
  forget();

  // The startup run was 1 second ago when this focus fires, within the pause of 12 seconds, so it
  // is skipped.
  steps.length = 0;
  await happens('focus', 1000);
  expect(steps).toEqual([]);
  await happens('chat-app-resume', 100);
  // `online` replaces the waiting `resume` timer, and the pause does not hold it back. The next
  // focus fires 1 second after this run and is skipped; the one after it fires at 13 seconds and
  // runs.
  await happens('online', 300);
  expect(steps).toEqual(['chats', 'online']);
  await happens('focus', 12_000);
  await happens('focus', 1000);
  expect(steps).toEqual(['chats', 'online', 'chats', 'focus']);
});

test('an event during a slow catch-up starts another one afterwards', async () => {
  refreshChats.mockImplementationOnce(() => pause(5000));
  await vi.advanceTimersByTimeAsync(1200);
  await happens('online', 300);
  // The first run lasts from 1200 to 6200 ms. `online` asks for another at 1500 and `resume` at
  // 2000; only the later reason is kept, so one run follows.
  await happens('chat-app-resume', 500);
  expect(steps).toEqual([]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(steps).toEqual(['startup', 'chats', 'resume']);
});

test('after a failed step, the others still run', async () => {
  refreshChats.mockRejectedValue(new Error('offline'));
  const forget = [
    onBackgroundSync(() => Promise.reject(new Error('outbox'))),
    onBackgroundSync(() => void steps.push('queue')),
  ];
  await vi.advanceTimersByTimeAsync(1200);
  expect(steps).toEqual(['queue', 'startup']);
  // Handlers are kept in a set of the module and would also run in later tests.
  for (const end of forget) end();
});

test('a page in the background or without a network does not catch up', async () => {
  await vi.advanceTimersByTimeAsync(1200);
  line.connected = false;
  // First the page is in the background with a network, then in front without one. Either alone
  // must stop the timed attempts too, so only the startup run counts.
  setAppActive(false);
  await happens('online', 300);
  await vi.advanceTimersByTimeAsync(60_000);
  setAppActive(true);
  browser.onLine = false;
  await happens('chat-app-resume', 500);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(refreshChats).toHaveBeenCalledOnce();
});

test('where only the socket cannot connect, the page catches up once a minute', async () => {
  await vi.advanceTimersByTimeAsync(60_000);
  expect(refreshChats).toHaveBeenCalledOnce();
  line.connected = false;
  // The interval fires at 120 and 180 seconds, which adds two runs to the one at startup.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(refreshChats).toHaveBeenCalledTimes(3);
});

test('a connected socket counts for more than a browser that says it is offline', async () => {
  browser.onLine = false;
  await vi.advanceTimersByTimeAsync(1200);
  expect(refreshChats).toHaveBeenCalledOnce();
});
