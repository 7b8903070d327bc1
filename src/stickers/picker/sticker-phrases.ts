/** Finds stickers by what people write of them, also with a slip of the finger. */

import { oncePerRecord } from '../../core/text/once-per-record';
import { type Sticker, type StickerPack, stickersOf } from '../sticker-urls';

/** A word inside another one says little when it is as short as "да". */
const MIN_INNER_WORD = 3;

/** Every sticker of the packs that all words of the query fit. */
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
  text
    .toLocaleLowerCase('ru')
    .replaceAll('ё', 'е')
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

/** How many letters must be added, left out or changed to make one word of the other. */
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
