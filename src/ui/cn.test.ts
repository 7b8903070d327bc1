/*
 * One mixed call covers nested lists, a map and numbers: 0 is dropped, 7 stays.
 */
import { expect, it } from 'vitest';
import { cn } from './cn';

it('joins names and skips everything else', () => {
  expect(cn('a', ['b', ['c', undefined]], { d: true, e: false }, null, 0, '', false, 7)).toBe('a b c d 7');
});
