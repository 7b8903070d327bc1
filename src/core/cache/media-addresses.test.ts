/*
 * Checks which address media are shown from, retried from and warmed from, with the hosts fixed by
 * a mocked config. A stubbed `location` plays the page and a stubbed `androidBridge` the phone
 * shell, so one table of addresses runs in both surroundings. The expected proxy addresses are
 * built here by `proxied`, independently of the module.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';

vi.mock('../../config', () => ({
  CHAT_WEB_BASE: 'https://web.test',
  DIRECT_API: 'https://api.test',
  STORAGE_ORIGIN: 'https://storage.test',
  OWN_ORIGINS: ['https://web.test', 'https://api.test', 'https://storage.test', 'https://people.test:8443'],
}));

const { mediaRecoveryCandidates, proxiedMediaUrl, shouldWarmMedia, usableMediaSrc } = await import('./media-addresses');

const proxied = (url: string, name: string) =>
  `https://web.test/api/download?${new URLSearchParams({ url, name }).toString()}`;
const inShell = (page = 'https://localhost/') => {
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('location', new URL(page));
};

// Runs before the nested `beforeEach`, so `inShell` can still replace this page address with its
// own.
beforeEach(() => vi.stubGlobal('location', new URL('https://web.test/m/7')));

describe.each([
  ['a browser', () => {}],
  ['the phone shell', inShell],
])('in %s', (_place, enter) => {
  beforeEach(() => enter());

  // A bucket's host must end with `.storage.test`, dot included, so `evilstorage.test` goes
  // through the proxy; its path `/` has no last segment, hence the name `media`. For
  // `a%20b.png?x=1`, the name is decoded and lacks the query, while `url` keeps both.
  test.each([
    ['the web host', 'https://web.test/a.png', 'https://web.test/a.png'],
    ['the API host', 'https://api.test/v2/media/a.png', 'https://api.test/v2/media/a.png'],
    ['any other host of the settings', 'https://people.test:8443/a.png', 'https://people.test:8443/a.png'],
    ['another port of it', 'https://people.test/a.png', proxied('https://people.test/a.png', 'a.png')],
    ['a bucket of the storage', 'https://chat.storage.test/a.png', 'https://chat.storage.test/a.png'],
    ['a host that only ends alike', 'https://evilstorage.test/', proxied('https://evilstorage.test/', 'media')],
    ['a foreign host', 'https://else.test/a%20b.png?x=1', proxied('https://else.test/a%20b.png?x=1', 'a b.png')],
    ['a foreign host in short', '//else.test/a.png', proxied('https://else.test/a.png', 'a.png')],
    ['a root path', '/v2/media/a.png', 'https://api.test/v2/media/a.png'],
    ['what is here already', 'blob:https://web.test/1', 'blob:https://web.test/1'],
    ['a picture in the address', 'data:image/png;base64,AA', 'data:image/png;base64,AA'],
    ['a script', 'javascript:alert(1)', ''],
    ['no address', 'https://', ''],
    ['nothing', undefined, ''],
  ])('%s', (_case, url, expected) => {
    expect(usableMediaSrc(url)).toBe(expected);
    // A result must pass a second time unchanged: a proxied address lies on the web host, which is
    // asked directly, so it is not wrapped twice.
    expect(usableMediaSrc(expected)).toBe(expected);
  });
});

test('only the phone shows files of the phone', () => {
  const file = 'https://localhost/_capacitor_file_/cache/a.jpg';
  expect(usableMediaSrc(file)).toBe('');
  inShell();
  expect(usableMediaSrc(file)).toBe(file);
});

test('a root path belongs to the host that gave it', () => {
  expect(usableMediaSrc('/1.png', 'https://people.test:8443/list.json')).toBe('https://people.test:8443/1.png');
});

test("only the app's own web host is asked without the proxy when the proxy is forced", () => {
  // Without `force`, the storage address would come back unchanged as well, because its origin is
  // one of the app's own.
  const urls = ['https://web.test/a.png', 'https://storage.test/x/a.png'];
  expect(urls.map((url) => proxiedMediaUrl(url, true))).toEqual([urls[0], proxied(urls[1] ?? '', 'a.png')]);
});

test('failed media are tried through the proxy and past every cache, foreign hosts never directly', () => {
  const own = 'https://storage.test/a.png';
  const foreign = 'https://else.test/a.png';
  const [ownByProxy, foreignByProxy] = [proxied(own, 'a.png'), proxied(foreign, 'a.png')];
  expect(mediaRecoveryCandidates(own, 5)).toEqual([own, ownByProxy, `${ownByProxy}&_media_retry=5`]);
  // For a foreign host, the normal and the forced address are the same, and the `Set` drops the
  // repeat.
  expect(mediaRecoveryCandidates(foreign, 5)).toEqual([foreignByProxy, `${foreignByProxy}&_media_retry=5`]);
  // The web host stays direct even when forced, so the stamp goes onto the file's own address.
  expect(mediaRecoveryCandidates('https://web.test/a.png', 5)).toEqual([
    'https://web.test/a.png',
    'https://web.test/a.png?_media_retry=5',
  ]);
  expect(['', 'data:image/png;base64,AA', 'blob:x'].flatMap((bad) => mediaRecoveryCandidates(bad))).toEqual([]);
});

test('only small files that are certainly shown are downloaded ahead', () => {
  // The ending is looked for in the path alone: `.pdf` is found despite `?x=1`, and `/photo`
  // passes because it has no excluded ending.
  expect(['/a.webp', 'https://else.test/photo?id=1'].map(shouldWarmMedia)).toEqual([true, true]);
  expect(['/a.MP4', 'https://else.test/b.pdf?x=1', 'file:///a.png'].map(shouldWarmMedia)).toEqual([
    false,
    false,
    false,
  ]);
});
