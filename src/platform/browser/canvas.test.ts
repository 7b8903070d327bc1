/*
 * Feeds `canReadCanvas` pixels from a fake canvas, where each case's `read` turns the painted
 * value into the one returned.
 */
import { expect, test, vi } from 'vitest';
import { canReadCanvas } from './canvas';

type Read = (painted: number, index: number) => number;

// White is the closest case: 255 matches red and alpha, exactly half of the values, and more than
// half is needed.
test.each<[string, Read, boolean]>([
  ['what was painted', (painted) => painted, true],
  ['slightly changed pixels', (painted, index) => painted + (index % 3) - 1, true],
  ['noise', (_painted, index) => (index * 97 + 61) % 256, false],
  ['stripes', (_painted, index) => [168, 166, 114, 179, 12, 250, 9, 61][index % 8] ?? 0, false],
  ['a white picture', () => 255, false],
  ['an empty picture', () => 0, false],
])('a browser that returns %s', (_name, read, isReadable) => {
  const context = {
    fillStyle: '',
    fillRect: () => {},
    getImageData: (_x: number, _y: number, width: number, height: number) => {
      // Takes the colour back out of the `rgb(…)` text and adds the alpha of 255, which that text
      // does not contain.
      const painted = [...(context.fillStyle.match(/\d+/g) ?? []).map(Number), 255];
      const data = Uint8ClampedArray.from({ length: width * height * 4 }, (_, at) => read(painted[at % 4] ?? 0, at));
      return { data };
    },
  };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }) });
  expect(canReadCanvas()).toBe(isReadable);
});
