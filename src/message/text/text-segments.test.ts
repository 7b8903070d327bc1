/*
 * Checks how a message's text is cut into segments, at code fences and, separately, at the markers
 * of underlined and hidden parts. Each row pairs a text with its expected segments in order,
 * including texts whose markers must stay as plain characters.
 */
import { expect, test } from 'vitest';
import { splitCodeFences, splitUnderlineSpoiler } from './text-segments';

const pieces = (text: string) => splitUnderlineSpoiler(text).map(({ type, value }) => `${type}:${value}`);

test.each([
  ['```js\nconst a = 1;\n```', [['code', 'const a = 1;', 'js']]],
  ['```one line```', [['code', 'one line', '']]],
  [
    'до\n```\n  x\n\n```после',
    [
      ['text', 'до\n'],
      ['code', '  x\n', ''],
      ['text', 'после'],
    ],
  ],
  ['```не закрыт', [['text', '```не закрыт']]],
  ['', [['text', '']]],
])('%j is split at its code fences', (text, expected) => {
  // Text segments have no language. Both sides are mapped to three items, as a list of two would
  // not equal one that ends with undefined.
  const segments = splitCodeFences(text).map(({ type, value, language }) => [type, value, language]);
  expect(segments).toEqual(expected.map(([type, value, language]) => [type, value, language]));
});

// The first "__" in "a__b __c__" follows a word character and cannot open, so the later ones are
// not tried. Cyrillic letters are outside `\w`, so "слово__x__" is split.
test.each([
  ['слово __x__ y', ['text:слово ', 'underline:x', 'text: y']],
  ['слово__x__', ['text:слово', 'underline:x']],
  ['a__b__', ['text:a__b__']],
  ['a__b __c__', ['text:a__b __c__']],
  ['||тайна|| и __важно__', ['spoiler:тайна', 'text: и ', 'underline:важно']],
  ['|| не тайна||', ['text:|| не тайна||']],
  ['____', ['text:____']],
  ['||||', ['text:||||']],
  ['__a ||b|| c__', ['underline:a ||b|| c']],
  ['||открыт __x__', ['text:||открыт ', 'underline:x']],
])('%j is split at its markers', (text, expected) => {
  expect(pieces(text)).toEqual(expected);
});

test.each([
  ['`a || b` или `c || d`', ['text:`a || b` или `c || d`']],
  ['`__init__` __да__', ['text:`__init__` ', 'underline:да']],
  ['https://a.ru/__x__/y __да__', ['text:https://a.ru/__x__/y ', 'underline:да']],
  ['a__b@mail.ru __да__', ['text:a__b@mail.ru ', 'underline:да']],
  ['||https://a.ru/x_y||, __mail@a.ru__', ['spoiler:https://a.ru/x_y', 'text:, ', 'underline:mail@a.ru']],
])('markers within code and addresses do not split %j', (text, expected) => {
  expect(pieces(text)).toEqual(expected);
});
