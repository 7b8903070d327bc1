/*
 * Checks how emoji are found, counted and measured. The first test runs through the whole picture
 * list of an installed package, the others through chosen texts with flags, keycaps, families and
 * plain characters.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { expect, test } from 'vitest';
import { collectTextEmojis, countEmojiOnly, emojiLengthAtEnd } from './emoji';

interface Picture {
  unified: string;
  skin_variations?: Record<string, Picture>;
}

test('every emoji with a picture is found, whatever stands beside it', () => {
  const file = createRequire(import.meta.url).resolve('emoji-datasource-google/emoji.json');
  const pictures = JSON.parse(readFileSync(file, 'utf8')) as Picture[];
  // Skin tones are nested in their base emoji, so they are lifted to the same level. A code such
  // as "1F44D-1F3FD" becomes two code points of one string.
  const all = pictures
    .flatMap((picture) => [picture, ...Object.values(picture.skin_variations ?? {})])
    .map(({ unified }) => String.fromCodePoint(...unified.split('-').map((code) => Number.parseInt(code, 16))));
  expect(all.length).toBeGreaterThan(3000);
  // Digits and "#" count as emoji in Unicode, so they are the hardest neighbours: they must
  // neither be collected nor merge with the emoji beside them.
  const broken = all.filter(
    (emoji) => collectTextEmojis(`12${emoji}3${emoji}👍#`).join(' ') !== `${emoji} ${emoji} 👍`,
  );
  expect(broken).toEqual([]);
});

test.each([
  ['12 # * © → 3', 0],
  ['👨‍👩‍👧 🇷🇺', 2],
  ['👍 да', 0],
])('%s', (text, count) => expect(countEmojiOnly(text)).toBe(count));

// Lengths are in UTF-16 units. A family of four has four people of 2 units and three joiners of 1,
// which makes 11.
test.each([
  ['привет 👨‍👩‍👧‍👦', 11],
  ['👍🏽', 4],
  ['🇷🇺🇷🇺', 4],
  ['3️⃣', 3],
  ['❤️', 2],
  ['й', 0],
  ['5', 0],
  ['', 0],
])('one press deletes the whole emoji at the end of %j', (line, length) => {
  expect(emojiLengthAtEnd(line)).toBe(length);
});
