/*
 * Checks with a table of paths which shared files `placeOfSharedFile` accepts, and in what form it
 * returns them; null means refused.
 */
import { expect, test } from 'vitest';
import { placeOfSharedFile } from './shared-files';

/**
 * The final slash matters for the comparison: without it, `cache-of-another` would pass as a path
 * inside `cache`.
 */
const CACHE = 'file:///data/user/0/chat/cache/';

// Parsing the URL already resolves `%2e%2e`, but `..%2F` turns into `../` only when decoded, so it
// needs the later check for "..".
test.each([
  ['shared/photo.jpg', { path: 'shared/photo.jpg', isInCache: true }],
  ['content://gallery/17', { path: 'content://gallery/17', isInCache: false }],
  ['file:///data/user/0/chat/cache/a%20b.jpg', { path: 'file:///data/user/0/chat/cache/a b.jpg', isInCache: false }],
  [
    'https://localhost/_capacitor_file_/data/user/0/chat/cache/a.jpg',
    { path: 'file:///data/user/0/chat/cache/a.jpg', isInCache: false },
  ],
  ['', null],
  ['../databases/keys', null],
  ['shared/../../databases/keys', null],
  ['/data/user/0/chat/databases/keys', null],
  ['file:///data/user/0/chat/databases/keys', null],
  ['file:///data/user/0/chat/cache/../databases/keys', null],
  ['file:///data/user/0/chat/cache/%2e%2e/databases/keys', null],
  ['file:///data/user/0/chat/cache/..%2Fdatabases/keys', null],
  ['file:///data/user/0/chat/cache-of-another/keys', null],
  ['https://example.com/a.jpg', null],
])('the shared path "%s" cannot lead to a file of the app itself', (path, place) => {
  expect(placeOfSharedFile(path, CACHE)).toEqual(place);
});
