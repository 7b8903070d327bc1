/*
 * Feeds `isByPointer` hand-made native events, one per input source, because browsers mark clicks
 * without a pointer differently.
 */
import type { MouseEvent } from 'react';
import { expect, it } from 'vitest';
import { isByPointer } from './is-by-pointer';

it.each([
  [true, 'the mouse', { detail: 1, pointerType: 'mouse' }],
  [true, 'a finger', { detail: 1, pointerType: 'touch' }],
  [false, 'a key or `click()`', { detail: 0, pointerType: '' }],
  [false, 'a screen reader in Firefox', { detail: 1, pointerType: '', mozInputSource: 0 }],
  [true, 'the mouse in Firefox 115', { detail: 1, mozInputSource: 1 }],
  [false, 'a screen reader in Firefox 115', { detail: 1, mozInputSource: 0 }],
])('says %s for %s', (expected, _source, click) => {
  // The rows hold only the fields that the function reads, hence the cast through `unknown`.
  expect(isByPointer({ nativeEvent: click as unknown as MouseEvent['nativeEvent'] })).toBe(expected);
});
