/*
 * Runs the media cache against a `Map` in place of the browser's cache storage and a mocked
 * `fetch`, while the rules for addresses are the real ones. What a test looks at is the returned
 * address, the requests sent and the content of `stored`. The module keeps its object URLs and
 * running downloads between tests, so they are cleared after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getAuthTokenSync } from '../account/auth-token';
import { usePageEnd } from '../page-end';
import {
  clearMediaCache,
  getCachedMediaUrl,
  invalidateCachedMediaUrl,
  peekCachedMediaUrl,
  refreshCachedMediaUrl,
  warmMediaCache,
} from './media-cache';

vi.mock('../../config', () => ({
  CHAT_WEB_BASE: 'https://web.test',
  DIRECT_API: 'https://api.test',
  OWN_ORIGINS: ['https://web.test', 'https://api.test', 'https://storage.test'],
  STORAGE_ORIGIN: 'https://storage.test',
}));
vi.mock('../account/auth-token', () => ({ getAuthTokenSync: vi.fn(() => null) }));

const photo = 'https://storage.test/photo.png';
/**
 * Makes a new response for each call, because a body can be read only once.
 */
const picture = (headers = {}) => new Response('pixels', { headers: { 'Content-Type': 'image/png', ...headers } });
const fetchMedia = vi.fn<typeof fetch>();
let stored: Map<string, Response>;

beforeEach(() => {
  stored = new Map();
  // The name passed to `open` is ignored, so page and worker would share this one store. `match`
  // hands out a clone to keep the stored body unread.
  const cache = {
    match: async (url: string) => stored.get(url)?.clone(),
    put: async (url: string, response: Response) => void stored.set(url, response),
    delete: async (url: string) => stored.delete(url),
  };
  vi.stubGlobal('caches', { open: async () => cache, delete: async () => stored.clear() });
  vi.stubGlobal('location', new URL('https://web.test/m/7'));
  // Without `storage`, the clean-up after storing a copy ends in its own `catch` and deletes
  // nothing.
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('fetch', fetchMedia);
  fetchMedia.mockReset().mockImplementation(async () => picture());
});
afterEach(() => clearMediaCache());

test('a picture is downloaded once for all waiting views, and is then available at once', async () => {
  // The second call comes while the first download is still listed under the same key, so it gets
  // the same promise.
  const [one, other] = await Promise.all([refreshCachedMediaUrl(photo), refreshCachedMediaUrl(photo)]);
  expect(one).toMatch(/^blob:/);
  expect(other).toBe(one);
  expect(fetchMedia).toHaveBeenCalledOnce();
  expect([peekCachedMediaUrl(photo), await getCachedMediaUrl(photo)]).toEqual([one, one]);
});

// Each answer is turned down at a different point: the type, the status, the empty blob, the
// declared 40,000,000 bytes against a limit of 33,554,432, and the rejected `fetch`. With no older
// copy to fall back on, the given address comes back.
test.each([
  ['an error page with status 200', () => new Response('<html>', { headers: { 'Content-Type': 'text/html' } })],
  ['a refusal', () => new Response('', { status: 404 })],
  ['nothing', () => new Response('', { headers: { 'Content-Type': 'image/png' } })],
  ['more than 32 MiB', () => picture({ 'Content-Length': '40000000' })],
  ['no connection', () => Promise.reject(new TypeError('Failed to fetch'))],
])('%s is not kept: the picture keeps its own address', async (_case, answer) => {
  fetchMedia.mockImplementation(async () => answer());
  expect(await refreshCachedMediaUrl(photo)).toBe(photo);
  expect(stored.size).toBe(0);
});

test('a failed refresh keeps the old copy', async () => {
  const copy = await refreshCachedMediaUrl(photo);
  fetchMedia.mockRejectedValue(new TypeError('Failed to fetch'));
  // `forceProxy` has a download key of its own, but the object URL is held under the media address
  // alone, so the old copy is found.
  expect(await refreshCachedMediaUrl(photo, { forceProxy: true })).toBe(copy);
});

test('a download that was running when the account changed is not kept', async () => {
  let answer: (response: Response) => void = () => undefined;
  fetchMedia.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const download = refreshCachedMediaUrl(photo);
  // Empties the list of downloads. When the answer arrives, `isWanted` is false, so the blob is
  // neither stored nor given an object URL.
  await clearMediaCache();
  answer(picture());
  expect(await download).toBe(photo);
  expect([stored.size, peekCachedMediaUrl(photo)]).toEqual([0, undefined]);
});

test('a page that has ended keeps no copies of what it still downloads', async () => {
  usePageEnd.setState({ isOver: true });
  await warmMediaCache([photo]);
  // The state is shared by all tests of this file, so it is put back before the assertion, which
  // may throw.
  usePageEnd.setState({ isOver: false });
  expect(stored.size).toBe(0);
});

test('clearing also deletes the copies of a service worker that does not control the page', async () => {
  const remove = vi.fn(async () => true);
  vi.stubGlobal('caches', { delete: remove });
  // With no controller, nobody gets the message to clear, so the page has to delete both caches by
  // name.
  vi.stubGlobal('navigator', { serviceWorker: { controller: null } });
  await clearMediaCache();
  expect(remove.mock.calls).toEqual([['chat-media-v2'], ['talchat-media-v1']]);
});

test('the session token goes to the API host and nowhere else', async () => {
  vi.mocked(getAuthTokenSync).mockReturnValue('secret');
  vi.stubGlobal('androidBridge', {});
  const urls = ['https://api.test/media/1', photo, 'https://api.test.evil/1', 'https://else.test/1'];
  // One after the other, so that `sent[3]` belongs to the fourth address.
  for (const url of urls) await refreshCachedMediaUrl(url);
  const sent = fetchMedia.mock.calls.map(([url, init]) => [
    String(url),
    new Headers(init?.headers).has('Authorization'),
  ]);
  expect(sent.filter(([, hasToken]) => hasToken)).toEqual([['https://api.test/media/1', true]]);
  // The phone's own page has no proxy beside it.
  expect(sent[3]?.[0]).toBe('https://web.test/api/download?url=https%3A%2F%2Felse.test%2F1&name=1');
});

test('warming skips videos, repeated addresses and files that are already there', async () => {
  await refreshCachedMediaUrl(photo);
  await warmMediaCache([photo, null, '/a.png', '/a.png', '/film.mp4', 'blob:x']);
  // The first request comes from the refresh above, and warming adds just one: the photo is in
  // memory, and `/a.png` is asked once, at the API host.
  expect(fetchMedia.mock.calls.map(([url]) => url)).toEqual([photo, 'https://api.test/a.png']);
  await invalidateCachedMediaUrl('/a.png');
  expect([peekCachedMediaUrl('/a.png'), stored.has('https://api.test/a.png')]).toEqual([undefined, false]);
});
