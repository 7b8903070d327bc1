/**
 * Merges the texts of two devices. Both texts are HTML and were made from the same earlier text, `base`. No word that
 * either device has written is lost.
 */

import { joinParts, mergeParts, type Parts, type Versions } from './merge-parts';

/** An item, a paragraph or another block with its tags, or a single tag of the lists and quotes around them. */
const BLOCK =
  /<li(?:\s[^<>]*)?>(?:(?!<\/?li[\s>])[^])*<\/li>|<(p|h[1-6]|pre)(?:\s[^<>]*)?>(?:(?!<\1[\s>])[^])*?<\/\1>|<[^<>]*>|[^<]+|</gi;
const WORD = /<[^<>]*>|\s+|[^<\s]+|</g;

/**
 * Merges by blocks, and by words in a block that both have changed. If both have changed the same words, both versions
 * stay, one after the other.
 */
export const mergeTexts = (base: string, own: string, theirs: string): string =>
  mergeParts({ base: split(base, BLOCK), own: split(own, BLOCK), theirs: split(theirs, BLOCK) }, mergeBlocks).join('');

/**
 * Whether `current` holds the changes that were made to `base` in `sent`. The words that were added are the best proof,
 * because another device may have changed the text since. In doubt the answer is no.
 */
export function holdsChanges(current: string, sent: string, base: string): boolean {
  const [now, after, before] = [counterOf(current), counterOf(sent), counterOf(base)];
  const isAdded = (part: string) => after(part) > before(part);
  const parts = [...new Set([...split(sent, WORD), ...split(base, WORD)])];
  const changed = parts.filter((part) => part.trim() && after(part) !== before(part));
  const added = changed.filter(isAdded);
  const words = added.filter((part) => !part.startsWith('<'));
  const proof = [words, added, changed].find(({ length }) => length > 0) ?? [];
  return (
    proof.length > 0 && proof.every((part) => (isAdded(part) ? now(part) >= after(part) : now(part) <= after(part)))
  );
}

/** The parts together are the whole text. */
const split = (text: string, part: RegExp): Parts => text.match(part) ?? [];

function counterOf(text: string): (part: string) => number {
  const counts = new Map<string, number>();
  for (const part of split(text, WORD)) counts.set(part, (counts.get(part) ?? 0) + 1);
  return (part) => counts.get(part) ?? 0;
}

function mergeBlocks(place: Versions): Parts {
  const { base } = place;
  const own = withoutRemoved(place.own, place.theirs, base);
  const theirs = withoutRemoved(place.theirs, place.own, base);
  const isWhole = own.length === place.own.length && theirs.length === place.theirs.length;
  if (base.length > 0 && isWhole) {
    const wordsOf = (blocks: Parts) => split(blocks.join(''), WORD);
    const merged = mergeParts({ base: wordsOf(base), own: wordsOf(own), theirs: wordsOf(theirs) }, mergeWords);
    if (isWellFormed(merged)) return merged;
  }
  return joinParts(theirs, own);
}

/** When the other side has kept no word of the base, only the blocks that this side has changed stay. */
function withoutRemoved(blocks: Parts, others: Parts, base: Parts): Parts {
  const known = new Set(plainWordsOf(base));
  if (plainWordsOf(others).some((word) => known.has(word))) return blocks;
  const removed = new Set(base.filter((block) => plainWordsOf([block]).length > 0));
  return blocks.filter((block) => !removed.has(block));
}

const plainWordsOf = (blocks: Parts): Parts => split(blocks.join(''), WORD).filter((part) => /^[^<\s]/.test(part));

function mergeWords({ own, theirs }: Versions): Parts {
  if (isWithin(own, theirs)) return theirs;
  if (isWithin(theirs, own)) return own;
  const isOneWord = /[^\s>]$/.test(theirs.at(-1) ?? '') && /^[^\s<]/.test(own[0] ?? '');
  return isOneWord ? [...theirs, ' ', ...own] : [...theirs, ...own];
}

/** Whether a text contains all parts of another one, one after the other. */
function isWithin(parts: Parts, text: Parts): boolean {
  const [inner, outer] = [parts, text].map((list) => ['', ...list, ''].join('\0'));
  return outer?.includes(inner ?? '') ?? false;
}

/** Whether each tag is closed in its turn. */
function isWellFormed(parts: Parts): boolean {
  const open: string[] = [];
  for (const part of parts) {
    const [, slash, name] = /^<(\/?)([a-z][a-z0-9]*)/i.exec(part) ?? [];
    if (!name || /^(?:br|hr)$/i.test(name)) continue;
    if (!slash) open.push(name);
    else if (open.pop() !== name) return false;
  }
  return open.length === 0;
}
