/*
 * Passes small styles through `olderBrowsers` and checks both outcomes: a plain colour beside the
 * mix, or an error.
 */
import postcss from 'postcss';
import { expect, test } from 'vitest';
import { olderBrowsers } from './older-browsers.ts';

const build = (css: string) => postcss([olderBrowsers]).process(css, { from: undefined }).css;

// A share of 50% or more keeps the first colour, but a second one ending in `-text` wins even
// against 62%. Over `transparent`, 28% doubles to 56% grey.
test.each([
  ['color-mix(in srgb, var(--color-red) 76%, #000)', 'color-mix(in srgb, #ff2525 76%, #000)'],
  ['color-mix(in srgb, var(--color-text-muted) 82%, var(--color-bg-surface))', 'var(--color-text-muted)'],
  ['color-mix(in srgb, var(--color-accent) 10%, var(--color-bg-surface))', 'var(--color-bg-surface)'],
  ['color-mix(in srgb, var(--who) 62%, var(--color-text))', 'var(--color-text)'],
  ['1px solid color-mix(in srgb, currentColor 28%, transparent)', '1px solid rgb(128 128 128 / 56%)'],
])('a browser that cannot mix %s gets %s', (mix, plain) => {
  // The mix itself stays in the output, so the braces tie the match to the block that follows it.
  expect(build(`a { border: ${mix} }`)).toContain(`{ border: ${plain} }`);
});

// The first mix is not in `srgb`, so it cannot be replaced. Keyframes refuse even a mix of
// constant colours.
test('a mix without a plain colour stops the build', () => {
  expect(() => build('a { color: color-mix(in oklch, var(--hue), red) }')).toThrow('Write "color-mix');
  expect(() => build('@keyframes b { to { color: color-mix(in srgb, red 1%, blue) } }')).toThrow('custom property');
});
