import { repairMisdecodedText } from './repair-encoding';
import { toNumber } from './values';

export interface AvatarColor {
  bg: string;
  fg: string;
}

/** Colours for avatars of chats and people without a picture. */
export const AVATAR_PALETTE: readonly AvatarColor[] = [
  { bg: 'rgba(0,117,255,0.14)', fg: '#0075FF' },
  { bg: 'rgba(0,165,0,0.14)', fg: '#00A500' },
  { bg: 'rgba(255,119,0,0.16)', fg: '#FF7700' },
  { bg: 'rgba(128,59,213,0.14)', fg: '#803BD5' },
  { bg: 'rgba(255,0,171,0.12)', fg: '#FF00AB' },
  { bg: 'rgba(110,130,153,0.18)', fg: '#6E8299' },
  { bg: 'rgba(255,37,37,0.12)', fg: '#FF2525' },
];

/** The colours for the id of a chat or person. They are the same on every device. */
export function paletteColorFor(key: unknown): AvatarColor {
  const sum = typeof key === 'string' ? sumOfCodes(key) : Math.trunc(Math.abs(toNumber(key)));
  return AVATAR_PALETTE[sum % AVATAR_PALETTE.length] as AvatarColor;
}

export function sumOfCodes(text: string): number {
  let sum = 0;
  for (let index = 0; index < text.length; index += 1) sum += text.charCodeAt(index);
  return sum;
}

/** The initials of a chat or person: from the first two words, or the first two letters. "?" without a name. */
export function initialsFrom(name: string): string {
  const repaired = repairMisdecodedText(name);
  if (!repaired) return '?';
  const [first, second] = repaired.trim().split(/\s+/);
  if (first && second) return (firstLetters(first, 1) + firstLetters(second, 1)).toUpperCase();
  return firstLetters(repaired, 2).toUpperCase();
}

/** The first letters of the first two words. "?" if there are no words. */
export function nameInitials(name: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  return (
    words
      .map((word) => firstLetters(word, 1))
      .join('')
      .toUpperCase() || '?'
  );
}

/** The first two letters of a name, for placeholders of people and for search results. */
export const firstTwoLetters = (name: string | undefined, fallback = '·'): string =>
  firstLetters(name ?? '', 2).toUpperCase() || fallback;

/** Counts whole characters, so that no emoji is cut in half. */
function firstLetters(text: string, count: number): string {
  let end = 0;
  for (let letter = 0; letter < count; letter += 1) end += (text.codePointAt(end) ?? 0) > 0xffff ? 2 : 1;
  return text.slice(0, end);
}
