import { repairMisdecodedText } from './repair-encoding';
import { toNumber } from './values';

export interface AvatarColor {
  bg: string;
  fg: string;
}

/** Colours of avatars without a picture, for chats and people. */
export const AVATAR_PALETTE: readonly AvatarColor[] = [
  { bg: 'rgba(0,117,255,0.14)', fg: '#0075FF' },
  { bg: 'rgba(0,165,0,0.14)', fg: '#00A500' },
  { bg: 'rgba(255,119,0,0.16)', fg: '#FF7700' },
  { bg: 'rgba(128,59,213,0.14)', fg: '#803BD5' },
  { bg: 'rgba(255,0,171,0.12)', fg: '#FF00AB' },
  { bg: 'rgba(110,130,153,0.18)', fg: '#6E8299' },
  { bg: 'rgba(255,37,37,0.12)', fg: '#FF2525' },
];

/** The colours of a chat or person, by id: the same on every device. */
export function paletteColorFor(key: unknown): AvatarColor {
  const sum = typeof key === 'string' ? sumOfCodes(key) : Math.trunc(Math.abs(toNumber(key)));
  return AVATAR_PALETTE[sum % AVATAR_PALETTE.length] as AvatarColor;
}

export function sumOfCodes(text: string): number {
  let sum = 0;
  for (let index = 0; index < text.length; index += 1) sum += text.charCodeAt(index);
  return sum;
}

/** Initials of a chat or person: of the first two words, else the first two letters; "?" without a name. */
export function initialsFrom(name: string): string {
  const repaired = repairMisdecodedText(name);
  if (!repaired) return '?';
  const [first, second] = repaired.trim().split(/\s+/);
  if (first && second) return (firstLetters(first, 1) + firstLetters(second, 1)).toUpperCase();
  return firstLetters(repaired, 2).toUpperCase();
}

/** First letters of the first two words; "?" when there are none. */
export function nameInitials(name: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  return (
    words
      .map((word) => firstLetters(word, 1))
      .join('')
      .toUpperCase() || '?'
  );
}

/** The first two letters of a name, as placeholders of people and rows of search results show them. */
export const firstTwoLetters = (name: string | undefined, fallback = '·'): string =>
  firstLetters(name ?? '', 2).toUpperCase() || fallback;

/** Counts whole characters, so that no emoji is cut in half. */
const firstLetters = (text: string, count: number): string =>
  Array.from(text.slice(0, count * 2))
    .slice(0, count)
    .join('');
