/*
 * Checks that safeColor returns plain colours and gradients unchanged, and the fallback for
 * everything else.
 */
import { expect, test } from 'vitest';
import { safeColor } from './safe-color';

// The long row has 401 characters, over the limit of 300. The single blank matches the pattern,
// but is empty once trimmed.
test.each([
  ['#0075FF', true],
  ['#00a50080', true],
  ['tomato', true],
  ['rgba(0, 117, 255, 0.14)', true],
  ['hsl(120deg 100% 25% / 50%)', true],
  ['linear-gradient(45deg, #fff 0%, rgb(0 0 0) 100%)', true],
  ['url(https://else.test/who-reads.png)', false],
  ['#fff URL("//else.test")', false],
  ['u\\72l(//else.test)', false],
  ['image-set("//else.test/a.png" 1x)', false],
  ['var(--color-accent)', false],
  ['red; background: blue', false],
  ['red/**/', false],
  [`#${'0'.repeat(400)}`, false],
  [' ', false],
  [17, false],
  [undefined, false],
])('%s: %s', (value, isSafe) => {
  expect(safeColor(value, 'none')).toBe(isSafe ? value : 'none');
});
