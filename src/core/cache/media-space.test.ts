/*
 * Tests the limits on stored media with fake caches that know only the size of each copy. `open`
 * imitates browsers that free the space of a deleted copy only once it is closed. The module is
 * loaded anew for each test, because it remembers when it last measured and would skip a second
 * look within a minute.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { PAGE_MEDIA_CACHE, WORKER_MEDIA_CACHE } from './media-space';

const MIB = 1024 * 1024;
/** The sizes of the copies in each cache, oldest first. */
let stored: Record<string, Map<string, number>>;
/** The copies that are open in the page. Browsers free their space only when they are closed. */
let open: Set<string>;
/**
 * By default, 5% of the quota is 5000 MiB, so the fixed limit of 256 MiB applies; the usage is
 * above it, which starts the measuring.
 */
let space: { quota: number; usage: number };
let media: typeof import('./media-space');

beforeEach(async () => {
  stored = { [PAGE_MEDIA_CACHE]: new Map() };
  open = new Set();
  space = { quota: 100_000 * MIB, usage: 2000 * MIB };
  vi.stubGlobal('navigator', { storage: { estimate: async () => space } });
  vi.stubGlobal('caches', {
    has: async (name: string) => name in stored,
    open: async (name: string) => ({
      keys: async () => [...(stored[name]?.keys() ?? [])],
      match: async (key: string) => {
        open.add(key);
        const headers = new Headers({ 'Content-Length': String(stored[name]?.get(key)) });
        return { headers, body: { cancel: async () => void open.delete(key) } };
      },
      delete: async (key: string) => stored[name]?.delete(key),
    }),
  });
  vi.resetModules();
  media = await import('./media-space');
});

/**
 * A `Map` lists its keys in the order of insertion, as a cache does, so `0.webp` is the oldest.
 */
const fill = (name: string, count: number) =>
  (stored[name] = new Map(Array.from({ length: count }, (_, index) => [`${index}.webp`, 10 * MIB])));
const kept = (name: string) => [...(stored[name]?.keys() ?? [])];

test('the oldest copies beyond the limit are deleted, separately for page and worker', async () => {
  fill(PAGE_MEDIA_CACHE, 30);
  fill(WORKER_MEDIA_CACHE, 20);
  // The page's 300 MiB exceed 256, so copies go until at most 204.8 MiB are left, which is 20 of
  // them. The worker's 200 MiB are within the limit.
  await media.limitMediaSpace();
  expect([kept(PAGE_MEDIA_CACHE).length, kept(PAGE_MEDIA_CACHE)[0]]).toEqual([20, '10.webp']);
  expect(kept(WORKER_MEDIA_CACHE)).toHaveLength(20);
});

test('a small device keeps fewer copies', async () => {
  // 5% of 1000 MiB is 50, and 80% of that is 40 MiB, or four copies.
  space = { quota: 1000 * MIB, usage: 300 * MIB };
  fill(WORKER_MEDIA_CACHE, 20);
  await media.limitMediaSpace();
  expect(kept(WORKER_MEDIA_CACHE)).toHaveLength(4);
});

test('on a full device, media make room for what exists only there', async () => {
  fill(PAGE_MEDIA_CACHE, 20);
  const write = vi.fn(async () => {
    // Fails while 20 copies are stored or open. Freeing 64 of 200 MiB takes seven deletions,
    // leaving 13, and the second attempt succeeds only if measuring has closed the copies.
    if (new Set([...kept(PAGE_MEDIA_CACHE), ...open]).size === 20) throw new DOMException('full', 'QuotaExceededError');
    return 'stored';
  });
  expect(await media.writeWithRoom(write)).toBe('stored');
  expect(kept(PAGE_MEDIA_CACHE)).toHaveLength(13);
  // An error that does not mean a full device is passed on at once, and no copy is deleted for it.
  await expect(media.writeWithRoom(() => Promise.reject(new TypeError('no database')))).rejects.toThrow('no database');
  expect(kept(PAGE_MEDIA_CACHE)).toHaveLength(13);
});
