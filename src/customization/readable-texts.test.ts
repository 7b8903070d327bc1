import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { withReadableTexts } from './readable-texts';

test.each([
  ['light', {}, {}],
  ['dark', {}, {}],
  ['light', { '--color-bg-message-out': '#ffe08a' }, { '--color-text-message-out': '#000000' }],
  ['light', { '--color-bg-message-out': '#e64980' }, { '--color-text-message-out': '#000000' }],
  ['light', { '--color-bg-message-out': '#112233' }, {}],
  ['light', { '--color-bg-message-out': '#00000010' }, { '--color-text-message-out': '#000000' }],
  ['light', { '--color-bg-message-in': '#f3f0ff' }, {}],
  ['dark', { '--color-bg-message-in': '#112233' }, {}],
  [
    'light',
    { '--color-bg-message-in': '#112233' },
    {
      '--color-text-message-in': '#ffffff',
      '--color-text-message-in-muted': '#ffffff',
      '--color-text-message-in-ink': 'color-mix(in srgb, #0075ff 60%, #ffffff)',
    },
  ],
  [
    'light',
    { '--color-bg-surface': '#112233' },
    {
      '--color-text': '#ffffff',
      '--color-text-muted': '#ffffff',
      '--color-accent-ink': 'color-mix(in srgb, #0075ff 60%, #ffffff)',
      '--color-red-ink': 'color-mix(in srgb, #ff2525 60%, #ffffff)',
      '--color-green-ink': 'color-mix(in srgb, #00a500 80%, #ffffff)',
      '--color-purple-ink': 'color-mix(in srgb, #803bd5 60%, #ffffff)',
      '--color-orange-ink': 'color-mix(in srgb, #ff7700 80%, #ffffff)',
      '--color-bg-canvas': 'color-mix(in srgb, #112233 85%, #000000)',
    },
  ],
  ['light', { '--color-accent': '#0075ff' }, {}],
  [
    'light',
    { '--color-accent': '#ffe08a' },
    { '--color-text-on-accent': '#000000', '--color-accent-ink': 'color-mix(in srgb, #ffe08a 40%, #000000)' },
  ],
] as const)('texts can be read in a %s theme with %o', (mode, own, chosen) => {
  expect(withReadableTexts(own, mode)).toEqual({ ...own, ...chosen });
});

test('the colours of texts that the user has chosen stay', () => {
  const own = { '--color-bg-message-out': '#ffffff', '--color-text-message-out': '#00ff00' };
  expect(withReadableTexts(own, 'light')).toEqual(own);
});

test('the colours that apply until the user changes them are those of the style sheet', () => {
  const [code = '', tokens = ''] = ['readable-texts.ts', '../ui/tokens.css'].map((file) =>
    readFileSync(new URL(file, import.meta.url), 'utf8'),
  );
  expect(code.match(/#[\da-f]{6}\b/g)?.filter((color) => !tokens.includes(color))).toEqual([]);
});
