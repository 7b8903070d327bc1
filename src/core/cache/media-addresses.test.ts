import { expect, test, vi } from 'vitest';

vi.mock('../../config', () => ({
  CHAT_WEB_BASE: 'https://web.test',
  DIRECT_API: 'https://api.test',
  STORAGE_ORIGIN: 'https://storage.test',
}));

const { mediaRecoveryCandidates, proxiedMediaUrl, shouldWarmMedia } = await import('./media-addresses');

const base = 'https://web.test';
const proxied = (url: string, name: string) => `${base}/api/download?${new URLSearchParams({ url, name })}`;

test.each([
  ['own origin', 'https://web.test/a.png', false, 'https://web.test/a.png'],
  ['own origin, forced', 'https://web.test/a.png', true, 'https://web.test/a.png'],
  ['API host', 'https://api.test/media/a.png', false, 'https://api.test/media/a.png'],
  ['storage bucket', 'https://chat.storage.test/a.png', false, 'https://chat.storage.test/a.png'],
  ['storage, forced', 'https://storage.test/x/a.png', true, proxied('https://storage.test/x/a.png', 'a.png')],
  ['foreign host', 'https://else.test/a%20b.png?x=1', false, proxied('https://else.test/a%20b.png?x=1', 'a b.png')],
  ['a host that only ends alike', 'https://evilstorage.test/', false, proxied('https://evilstorage.test/', 'media')],
  ['local file', 'blob:https://web.test/1', true, 'blob:https://web.test/1'],
])('%s', (_case, url, force, expected) => {
  expect(proxiedMediaUrl(url, base, force)).toBe(expected);
});

test('a failed picture is tried again directly, by the proxy, and past every cache', () => {
  const url = 'https://storage.test/a.png';
  const byProxy = proxied(url, 'a.png');
  expect(mediaRecoveryCandidates(url, base, 5)).toEqual([url, byProxy, `${byProxy}&_media_retry=5`]);
  expect(mediaRecoveryCandidates('/a.png', base, 5)).toEqual([`${base}/a.png`, `${base}/a.png?_media_retry=5`]);
  expect(['', 'data:image/png;base64,AA'].flatMap((bad) => mediaRecoveryCandidates(bad, base))).toEqual([]);
});

test('only what is small and certainly shown is downloaded ahead', () => {
  expect(['/a.webp', 'https://else.test/photo?id=1'].map(shouldWarmMedia)).toEqual([true, true]);
  expect(['/a.MP4', 'https://else.test/b.pdf?x=1', 'file:///a.png'].map(shouldWarmMedia)).toEqual([
    false,
    false,
    false,
  ]);
});
