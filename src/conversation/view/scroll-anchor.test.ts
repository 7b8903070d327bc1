/*
 * Tests the halving search at its edges; 1000 means no row passes.
 */
import { expect, test } from 'vitest';
import { findFirst } from './scroll-anchor';

test('the first visible row is found among many', () => {
  for (const first of [0, 1, 499, 999, 1000]) expect(findFirst(1000, (index) => index >= first)).toBe(first);
});
