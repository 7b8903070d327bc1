/*
 * Checks the path of a theme from unknown input to an element: first which values survive
 * normalizing, then which tokens applyUserTheme sets and removes. The last tests guard the table
 * of fields and the splitting of shadows, on which both steps rely.
 */
import { expect, test } from 'vitest';
import { shadowParts, THEME_FIELDS, THEME_FONT_SIZES } from './theme-fields';
import { applyUserTheme, normalizeUserTheme } from './user-theme';

// Each row holds a token, values that must be kept and values that must be dropped. The size 12px
// is well formed but is no row of the size table. The last shadow has a blur of zero and fits the
// pattern, so only the limit of 180 characters refuses it.
test.each([
  ['--color-accent', ['#ABCDEF', '#abcdef80'], ['#abc', '#abcdef8', 'red', ' #abcdef', 7]],
  ['--font-size-sm', ['9px', '12.5px'], ['12px', '9.50px', '9 px', '9']],
  ['--font-body', ['Georgia, serif'], ['Comic Sans MS', "'JetBrains Mono', monospace"]],
  [
    '--shadow-md',
    ['none', '0px 4px 20px 0px #0000001a', '-24px -48px 100px -24px #000000', '0.5px 0px 1.25px 0px #ABCDEF'],
    [
      '25px 0px 0px 0px #000000',
      '0px 49px 0px 0px #000000',
      '0px 0px -1px 0px #000000',
      '0px 0px 101px 0px #000000',
      '0px 0px 0px 0px #000',
      '0px  0px 0px 0px #000000',
      '0px 0px 0px 0px #000000, 0px 0px 9px 0px #000000',
      `0px 0px 0.${'0'.repeat(180)}px 0px #000000`,
    ],
  ],
])('%s', (token, valid, invalid) => {
  // An invalid value is dropped together with its key, so looking for the key is enough.
  const accepts = (value: unknown) => token in normalizeUserTheme({ light: { [token]: value } }).light;
  expect(valid.filter((value) => !accepts(value))).toEqual([]);
  expect(invalid.filter(accepts)).toEqual([]);
});

test('any input becomes a theme of known tokens', () => {
  const empty = { version: 1, light: {}, dark: {} };
  for (const input of [null, 'dark', [], { light: [], dark: 5 }]) expect(normalizeUserTheme(input)).toEqual(empty);
  const light = { '--evil': '#000000', '--color-accent': '#123456', 'background-image': 'none' };
  expect(normalizeUserTheme({ version: 9, light })).toEqual({ ...empty, light: { '--color-accent': '#123456' } });
});

test('a theme sets its own tokens and removes those of the previous theme', () => {
  const tokens = new Map([['--other', 'stays']]);
  // Imitates the one browser rule that applyUserTheme relies on: setting an empty value removes
  // the property.
  const style = {
    getPropertyValue: (token: string) => tokens.get(token) ?? '',
    setProperty: (token: string, value: string) => (value ? tokens.set(token, value) : tokens.delete(token)),
  };
  const element = { style } as unknown as HTMLElement;
  // These colours leave all texts readable, so no further tokens are added and the results can be
  // compared exactly.
  const theme = { light: { '--color-text': '#111111' }, dark: { '--color-border': '#222222', '--shadow-xs': 'none' } };
  const inline = () => Object.fromEntries([...tokens].filter(([token]) => token !== '--other'));

  applyUserTheme(element, theme, 'dark', true);
  expect(inline()).toEqual(theme.dark);
  applyUserTheme(element, theme, 'light', true);
  expect(inline()).toEqual(theme.light);
  // When the theme is turned off, every token gets an empty value, whatever the theme contains.
  applyUserTheme(element, theme, 'light', false);
  expect(inline()).toEqual({});
  expect(tokens.get('--other')).toBe('stays');
});

test('the table names every token once and shows each size as its default', () => {
  // 16 colours, 12 sizes, 2 fonts and 5 shadows make 35. A repeated token would make the set
  // smaller.
  expect(new Set(THEME_FIELDS.map(({ token }) => token)).size).toBe(35);
  expect(THEME_FIELDS.filter(({ kind }) => kind === 'size').map(({ fallback }) => fallback)).toEqual(
    THEME_FONT_SIZES.map((size) => `${size}px`),
  );
});

test('a shadow is split into its parts', () => {
  expect(shadowParts('-1.5px 4px 20px 0px #0000001A')).toEqual({
    x: -1.5,
    y: 4,
    blur: 20,
    spread: 0,
    color: '#0000001A',
  });
  expect(shadowParts('none')).toEqual({ x: 0, y: 0, blur: 0, spread: 0, color: '#00000000' });
});
