/** Finds stickers by their phrases, even with a typing error. */

import { searchable } from '../../core/text/searchable';
import { oncePerRecord } from '../../core/text/once-per-record';
import { type Sticker, type StickerPack, stickersOf } from '../sticker-urls';

/**
 * Shorter words of a sticker, such as "да", occur inside many words of a query by chance. So they are not searched
 * there.
 */
const MIN_INNER_WORD = 3;

/** All stickers of the packs that match all words of the query. */
export function findStickers(packs: readonly StickerPack[], query: string): Sticker[] {
  const asked = wordsOf(query);
  if (asked.length === 0) return [];
  return packs
    .flatMap(searchedStickersOf)
    .filter(({ words }) => asked.every((word) => words.some((other) => isMatch(word, other))))
    .map(({ sticker }) => sticker);
}

const searchedStickersOf = oncePerRecord((pack: StickerPack) =>
  stickersOf(pack).map((sticker) => ({ sticker, words: wordsOf([sticker.name, ...sticker.phrases].join(' ')) })),
);

const wordsOf = (text: string): string[] =>
  searchable(text)
    .split(/[^a-zа-я\d]+/)
    .filter(Boolean);

function isMatch(asked: string, word: string): boolean {
  if (word.includes(asked) || (word.length >= MIN_INNER_WORD && asked.includes(word))) return true;
  const slips = allowedSlips(asked);
  return slips > 0 && Math.abs(asked.length - word.length) <= slips && editDistance(asked, word) <= slips;
}

function allowedSlips({ length }: string): number {
  if (length >= 8) return 2;
  return length >= 5 ? 1 : 0;
}

/** How many letters have to be added, removed or changed to turn one word into the other. */
function editDistance(one: string, other: string): number {
  let before = Array.from({ length: other.length + 1 }, (_, index) => index);
  for (let i = 1; i <= one.length; i += 1) {
    const row = [i];
    for (let j = 1; j <= other.length; j += 1) {
      const change = (before[j - 1] ?? 0) + (one[i - 1] === other[j - 1] ? 0 : 1);
      row.push(Math.min(change, (before[j] ?? 0) + 1, (row[j - 1] ?? 0) + 1));
    }
    before = row;
  }
  return before[other.length] ?? 0;
}
