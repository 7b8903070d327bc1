import { readFileSync } from 'node:fs';
import type { Plugin } from 'postcss';

const CANNOT_MIX = 'not (color: color-mix(in srgb, red, red))';
const COLOR = String.raw`\s*(var\([\w-]+\)|#?\w+)`;
const MIX = new RegExp(String.raw`color-mix\(\s*in srgb,${COLOR} ([\w%()-]+),${COLOR}\s*\)`, 'g');
/** Only the browser knows a part of it. */
const OPEN_MIX = /color-mix\([^)]*(?:var\(|currentcolor)/i;

const TOKENS = [...readFileSync('src/ui/tokens.css', 'utf8').matchAll(/(--color-[\w-]+): ([^;]+)/g)];

/**
 * Writes beside some styles what older browsers know instead. Chrome 109, the last one for Windows 7 and 8, drops every
 * value with `color-mix()`. It gets a plain colour, which may look a little different, but must be as easy to read.
 */
export const olderBrowsers: Plugin = {
  postcssPlugin: 'older-browsers',
  OnceExit(root, { AtRule, Rule }) {
    root.walkDecls('scrollbar-width', (declaration) => {
      const nodes = [declaration.clone({ prop: 'display' })];
      if (declaration.value === 'none') declaration.after(new Rule({ selector: '&::-webkit-scrollbar', nodes }));
    });
    root.walkAtRules('keyframes', (frames) => {
      if (String(frames).includes('color-mix(')) throw frames.error('Mix the colour outside, in a custom property');
    });
    root.walkDecls((declaration) => {
      const value = declaration.value.replace(MIX, plainColor);
      if (OPEN_MIX.test(value)) throw declaration.error('Write "color-mix(in srgb, <color> <share>, <color>)"');
      const nodes = [declaration.clone({ value })];
      if (value !== declaration.value) declaration.after(new AtRule({ name: 'supports', params: CANNOT_MIX, nodes }));
    });
  },
};

function plainColor(_mix: string, first: string, share: string, second: string): string {
  const [one, other] = [builtInColor(first), builtInColor(second)];
  const mix = `color-mix(in srgb, ${one} ${share}, ${other})`;
  if (!OPEN_MIX.test(mix)) return mix; // Vite calculates the result.
  if (other.endsWith('-text)')) return other;
  if (Number.parseFloat(share) >= 50) return one;
  if (share.startsWith('var')) return `rgb(128 128 128 / ${share})`;
  // Grey stands out half as much as the colour of a text.
  return other === 'transparent' ? `rgb(128 128 128 / ${2 * Number.parseFloat(share)}%)` : other;
}

/** The value of a token that is the same in the light and the dark theme. */
function builtInColor(color: string): string {
  const [value, ...others] = TOKENS.flatMap(([, token, found = '']) => (color === `var(${token})` ? [found] : []));
  return value?.startsWith('#') && others.length === 0 ? value : color;
}
