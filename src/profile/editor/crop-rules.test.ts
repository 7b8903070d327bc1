/*
 * Checks the crop square, the wheel zoom and the output format, mainly at their limits.
 */
import { expect, test } from 'vitest';
import { cropSideFor, outputOf, zoomByWheel } from './crop-rules';

// 300 by 420 gives 300 - 40 = 260. For 150 the minimum of 140 beats 110, and for 120 the square
// cannot exceed the picture.
test.each([
  [360, 360, 320],
  [300, 420, 260],
  [150, 150, 140],
  [120, 120, 120],
  [0, 0, 140],
])('a place of %i by %i shows a square of %i', (width, height, side) => {
  expect(cropSideFor(width, height)).toBe(side);
});

// Each of the 300 small turns multiplies the zoom by exp(1/300), which makes e in total.
test('zooming by wheel stays within the range, and slow turns count too', () => {
  expect(zoomByWheel(4.4, -1000)).toBe(4.5);
  expect(zoomByWheel(1.1, 1000)).toBe(1);
  let zoom = 1;
  for (let turn = 0; turn < 300; turn += 1) zoom = zoomByWheel(zoom, -1);
  expect(zoom).toBeCloseTo(Math.E);
});

test.each([
  ['image/png', 'avatar.png', 'image/png'],
  ['image/webp', 'avatar.webp', 'image/webp'],
  ['image/gif', 'avatar.jpg', 'image/jpeg'],
])('%s is sent as %s', (type, name, sentType) => {
  expect(outputOf(new Blob([], { type }))).toEqual({ name, type: sentType });
});
