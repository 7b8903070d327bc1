/*
 * Checks the word search over stickers and emoji, and the category of recent emoji. The sticker
 * cases run against one small pack, while the emoji cases use the real emoji data.
 */
import { expect, test } from 'vitest';
import { unifiedToNative } from '../../ui/look/EmojiPicture';
import { emojiCategories, findEmojis } from './emoji-data';
import { findStickers } from './sticker-phrases';

const PHRASES = {
  'hello.webp': ['Привет', 'Доброе утро'],
  'thanks.webp': ['Спасибо!'],
  'yes.webp': ['Да'],
  'cry.webp': ['Плакать'],
  'fir.webp': ['Ёлка'],
};
const PACK = { folderName: 'a', name: 'А', stickers: Object.keys(PHRASES), phrases: PHRASES };

// "спсибо" has 6 letters, so one slip is allowed and it matches "спасибо". "спибо" has 5 letters
// and also gets one slip, but it lacks two letters. "погода" contains "да", which is below the
// three letters needed for that direction.
test.each([
  ['привет', ['hello.webp']],
  ['утро', ['hello.webp']],
  ['утро привет', ['hello.webp']],
  ['утро спасибо', []],
  ['плак', ['cry.webp']],
  ['ЁЛКА', ['fir.webp']],
  ['спсибо', ['thanks.webp']],
  ['спибо', []],
  ['приветствую', ['hello.webp']],
  // The short word is part of the other one only by chance.
  ['погода', []],
  ['да', ['yes.webp']],
  ['!?', []],
])('finds stickers by "%s"', (query, expected) => {
  expect(findStickers([PACK], query).map(({ name }) => name)).toEqual(expected);
});

test.each([
  ['ржака', '😂'],
  ['сердце', '❤️'],
  ['Ёлка', '🎄'],
  ['smile', '😀'],
  ['морда кот', '🐱'],
  ['🍕', '🍕'],
])('finds among the emojis for "%s": %s', (query, expected) => {
  expect(findEmojis(query).map(({ unified }) => unifiedToNative(unified))).toContain(expected);
});

test('puts recent emoji before all others, and leaves out unknown ones', () => {
  // The only code is unknown, so no recent category is made.
  expect(emojiCategories(['none']).map(({ id }) => id)[0]).toBe('people');
  const [recent] = emojiCategories(['1f602', 'none', '1f355']);
  expect([recent?.label, recent?.emojis.map(({ unified }) => unified)]).toEqual(['Недавние', ['1f602', '1f355']]);
});
