/** A paragraph, an item or another block of an HTML text, up to its closing tag. */
const BLOCK = /[\s\S]*?(?:<\/(?:p|li|ul|ol|h[1-6]|pre|blockquote)>|$)/gi;
const WORD = /<[^>]*>|\s+|[^<\s]+/g;

/**
 * Merges two HTML texts of two devices. Both keep the paragraphs that they have changed, and in the same paragraph the
 * words. If both have changed the same words, `own` stays as it is. `bases` are the earlier texts from which both can
 * have been made; the one most similar to `theirs` counts.
 */
export function mergeTexts(bases: readonly string[], own: string, theirs: string): string {
  const sizeOf = ({ start, end, parts }: Change) => end - start + parts.length;
  const changedWords = (base: string) => sizeOf(changeOf(partsOf(WORD, base), partsOf(WORD, theirs)));
  const [base = ''] = bases.toSorted((a, b) => changedWords(a) - changedWords(b));
  return mergeParts(BLOCK, base, own, theirs) ?? mergeParts(WORD, base, own, theirs) ?? own;
}

function mergeParts(part: RegExp, base: string, own: string, theirs: string): string | null {
  const before = partsOf(part, base);
  const changes = [theirs, own].map((text) => changeOf(before, partsOf(part, text)));
  const [first, second] = changes.sort((a, b) => a.start - b.start || a.end - b.end) as [Change, Change];
  if (first.end > second.start) return null;
  const between = before.slice(first.end, second.start);
  return [before.slice(0, first.start), first.parts, between, second.parts, before.slice(second.end)].flat().join('');
}

const partsOf = (part: RegExp, text: string): string[] => (text.match(part) ?? []).filter(Boolean);

/** The parts that replace those from `start` to `end` of the text before. */
interface Change {
  start: number;
  end: number;
  parts: readonly string[];
}

function changeOf(before: readonly string[], after: readonly string[]): Change {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let equalAtEnd = 0;
  while (equalAtEnd < shorter - start && before.at(-1 - equalAtEnd) === after.at(-1 - equalAtEnd)) equalAtEnd += 1;
  return { start, end: before.length - equalAtEnd, parts: after.slice(start, after.length - equalAtEnd) };
}
