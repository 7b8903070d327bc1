/*
 * Checks that safeAppPath keeps paths of this app and answers null for the rest.
 */
import { expect, it } from 'vitest';
import { safeAppPath } from './safe-path';

// URL parsing drops tabs and reads a backslash as a slash, so both rows name another host.
it.each([
  ['/m/5?message=7#x', '/m/5?message=7#x'],
  ['/c/tavochat', '/c/tavochat'],
  ['m/5', null],
  ['', null],
  [null, null],
  ['https://evil.example/', null],
  ['javascript:alert(1)', null],
  ['//evil.example', null],
  ['/\\evil.example', null],
  ['/\t/evil.example', null],
  ['/..//evil.example', null],
  ['/.//evil.example', null],
])('opens %j as %j', (path, expected) => {
  expect(safeAppPath(path)).toBe(expected);
});
