/*
 * Checks that browser downloads which never answer are given up at the time limit, so that a later
 * sticker is still stored.
 */
import { expect, test, vi } from 'vitest';
import { browserStickers } from './browser-stickers';

vi.mock('./sticker-log', () => ({ stickerLog: vi.fn() }));

test('stickers without an answer do not stop the others', async () => {
  const cache = { keys: async () => [], match: async () => undefined, put: async () => undefined };
  vi.stubGlobal('caches', { open: async () => cache });
  vi.stubGlobal('location', new URL('https://web.test/m'));
  // An aborted signal replaces the timeout, so the limit has passed at once and the test need not
  // wait.
  const over = new AbortController();
  over.abort();
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(over.signal);
  vi.stubGlobal('fetch', async (url: string, { signal }: RequestInit) => {
    // Without a signal, this request would hang forever, and so would the sync.
    if (url.includes('silent') && !signal?.aborted) await new Promise(() => {});
    if (url.includes('silent')) throw signal?.reason;
    return new Response('sticker', { headers: { 'Content-Type': 'image/webp' } });
  });
  const names = [...Array.from({ length: 10 }, (_, index) => `silent-${index}`), 'hello'];
  const items = names.map((name) => ({ url: `https://files.test/${name}.webp`, packId: 'tavo' }));
  // Ten silent stickers fail and "hello" is stored.
  expect(await browserStickers.sync(items)).toMatchObject({ downloaded: 1, failed: 10 });
});
