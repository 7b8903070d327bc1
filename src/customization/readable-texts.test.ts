/*
 * Runs withReadableTexts on small sets of the user's own colours and compares the whole result, so
 * a token that is added without need fails as much as a missing one. The last test reads the
 * source and the style sheet as text, because the built-in colours are written down in both.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { withReadableTexts } from './readable-texts';

// Each row holds the mode, the user's own colours and the colours that must be added; an empty
// last object means that the usual texts are still readable. For the accent #0075ffc0 in the dark
// theme, red becomes 0 * 0.82 + 255 * 0.18 = 46, and the opacity 20 * 192 / 255 = 15%.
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
      '--color-text-message-in-ink': 'rgb(102 172 255)',
    },
  ],
  [
    'light',
    { '--color-bg-surface': '#112233' },
    {
      '--color-text': '#ffffff',
      '--color-text-muted': '#ffffff',
      '--color-accent-ink': 'rgb(102 172 255)',
      '--color-red-ink': 'rgb(255 124 124)',
      '--color-green-ink': 'rgb(51 183 51)',
      '--color-purple-ink': 'rgb(179 137 230)',
      '--color-orange-ink': 'rgb(255 146 51)',
      '--color-bg-canvas': 'rgb(14 29 43)',
    },
  ],
  ['light', { '--color-accent': '#0075ff' }, { '--color-accent-soft': 'rgb(0 117 255 / 10%)' }],
  ['dark', { '--color-accent': '#0075ff' }, { '--color-accent-soft': 'rgb(46 142 255 / 20%)' }],
  ['dark', { '--color-accent': '#0075ffc0' }, { '--color-accent-soft': 'rgb(46 142 255 / 15%)' }],
  ['light', { '--color-accent': '#0075ff', '--color-accent-soft': '#ffffff' }, {}],
  [
    'light',
    { '--color-accent': '#ffe08a' },
    {
      '--color-text-on-accent': '#000000',
      '--color-accent-ink': 'rgb(102 90 55)',
      '--color-accent-soft': 'rgb(255 224 138 / 10%)',
    },
  ],
] as const)('texts can be read in a %s theme with %o', (mode, own, chosen) => {
  expect(withReadableTexts(own, mode)).toEqual({ ...own, ...chosen });
});

test('the colours of texts that the user has chosen stay', () => {
  // Green on white has too little contrast, yet a colour that the user set is returned before any
  // check.
  const own = { '--color-bg-message-out': '#ffffff', '--color-text-message-out': '#00ff00' };
  expect(withReadableTexts(own, 'light')).toEqual(own);
});

test('the colours that apply until the user changes them are those of the style sheet', () => {
  const [code = '', tokens = ''] = ['readable-texts.ts', '../ui/tokens.css'].map((file) =>
    readFileSync(new URL(file, import.meta.url), 'utf8'),
  );
  // Only lowercase colours of six digits are found. Without any match the result is undefined,
  // which fails too.
  expect(code.match(/#[\da-f]{6}\b/g)?.filter((color) => !tokens.includes(color))).toEqual([]);
});
