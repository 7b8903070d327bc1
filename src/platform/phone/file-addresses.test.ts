/*
 * Runs a table of addresses through `isNativeLocalUrl` and compares each answer with the expected
 * one.
 */
import { expect, test } from 'vitest';
import { isNativeLocalUrl } from './file-addresses';

// The pattern matches only from the start, so `file:` inside a query does not count; a local host
// counts only with a `_capacitor_` path.
test.each([
  ['file:///storage/photo.jpg', true],
  ['content://media/1', true],
  ['https://localhost/_capacitor_file_/storage/photo.jpg', true],
  ['http://127.0.0.1:8080/_capacitor_content_/media/1', true],
  ['capacitor://localhost/_capacitor_file_/var/photo.jpg', true],
  ['https://localhost/uploads/photo.jpg', false],
  ['https://example.org/_capacitor_file_/photo.jpg', false],
  ['https://example.org/?next=file:///etc/passwd', false],
  ['blob:https://localhost/1', false],
  ['', false],
  [undefined, false],
])('%s is a file of the phone: %s', (url, expected) => {
  expect(isNativeLocalUrl(url)).toBe(expected);
});
