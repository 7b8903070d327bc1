/*
 * Runs fetchPartsAhead on fake timers, with one EventTarget as both window and document, a Map
 * behind localStorage and a stubbed fetch. The tests move the clock by hand, and the stub records
 * the paths it serves in `fetched`, which the assertions read. beforeEach rebuilds this state for
 * each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchPartsAhead } from './parts-ahead';

const LIST = '/assets/parts.json';
const FILES = ['/assets/notes.js', '/assets/notes.css'];

let page: EventTarget;
let fetched: string[];
/** Whether the next requests are refused. */
let refusals: boolean[];

beforeEach(() => {
  vi.useFakeTimers();
  page = new EventTarget();
  fetched = [];
  refusals = [];
  // Lives for a whole test, so later visits see what an earlier visit has stored.
  const stored = new Map<string, string>();
  vi.stubGlobal('window', page);
  vi.stubGlobal('document', page);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  });
  // Without PROD, fetchPartsAhead sets no timer and requests nothing.
  vi.stubEnv('PROD', true);
  vi.stubGlobal('fetch', async (path: string) => {
    // An empty queue gives undefined, so requests succeed once it has run out. A refused path is
    // not recorded.
    if (refusals.shift()) return Response.json({ message: 'Overloaded' }, { status: 503 });
    fetched.push(path);
    return Response.json(FILES.map((file) => file.slice(1)));
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('files that an overloaded server has refused are fetched when the user returns', async () => {
  // The list is refused, then served on the first return. The first file is refused next, and
  // served on the second return.
  refusals = [true, false, true];
  const comeBack = async () => {
    await vi.advanceTimersByTimeAsync(10_000);
    page.dispatchEvent(new Event('focus'));
    await vi.advanceTimersByTimeAsync(10_000);
  };

  const stop = fetchPartsAhead();
  await comeBack();
  expect(fetched).toEqual([LIST]);
  await comeBack();
  expect(fetched).toEqual([LIST, ...FILES]);
  stop();
});

test('the files are fetched once a day, and again when the browser has lost them', async () => {
  const network = vi.spyOn(performance, 'getEntriesByName');
  /** Opens the page for a while. `transferSize` is 0 when its scripts come from the browser's cache. */
  const visit = async ({ transferSize = 0, seconds = 30 }) => {
    network.mockReturnValue([{ transferSize } as PerformanceResourceTiming]);
    fetched = [];
    const stop = fetchPartsAhead();
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    stop();
    return fetched.length;
  };
  vi.setSystemTime(new Date(2026, 5, 1, 12));
  // The timer fires after 3 s, which leaves 50 ms. Stopping before the last file stores no day, so
  // the next visit fetches all 3.
  expect(await visit({ transferSize: 9000, seconds: 3.05 })).toBeLessThan(3);
  expect([await visit({}), await visit({}), await visit({ transferSize: 9000 })]).toEqual([3, 0, 3]);
  vi.setSystemTime(new Date(2026, 5, 2, 12));
  expect([await visit({}), await visit({})]).toEqual([3, 0]);
});
