import type { ReactNode } from 'react';
import type { Message } from '../../core/records/message';
import { EmojiPicture } from '../../ui/look/EmojiPicture';

/** A flag, a key cap, a person with a skin tone, or any other emoji with its marks. */
const ONE_EMOJI = String.raw`(?:\p{RI}\p{RI}|[#*\d]\uFE0F?\u20E3|\p{Emoji_Modifier_Base}\uFE0F?\p{Emoji_Modifier}|\p{Emoji}\uFE0F?(?:[\u{E0020}-\u{E007E}]+\u{E007F})?)`;

/** Several may be joined into one picture, such as a family. */
const EMOJI = new RegExp(`${ONE_EMOJI}(?:\\u200D${ONE_EMOJI})*`, 'gu');

/** Characters such as © and → are letters of a text until a mark behind them asks for the picture. */
const isPictured = (emoji: string): boolean => emoji.length > 1 || /\p{Emoji_Presentation}/u.test(emoji);

/** The text with its emoji as pictures. `startIndex` counts on from pictures that stand before it. */
export function emojifyText(text: string, size = 18, startIndex = 0, keyPrefix = 'emoji'): ReactNode[] {
  const parts: ReactNode[] = [];
  let end = 0;
  let index = startIndex;
  for (const { 0: emoji, index: start } of text.matchAll(EMOJI)) {
    if (!isPictured(emoji)) continue;
    if (start > end) parts.push(text.slice(end, start));
    parts.push(<EmojiPicture key={`${keyPrefix}-${index}`} emoji={emoji} size={size} />);
    end = start + emoji.length;
    index += 1;
  }
  if (end < text.length) parts.push(text.slice(end));
  return parts;
}

export const collectTextEmojis = (text: string): string[] => (text.match(EMOJI) ?? []).filter(isPictured);

/** How many emoji a text holds; flags, skin tones and families count as one each. */
export const countEmojis = (text: string): number => collectTextEmojis(text).length;

/** The same for a text of nothing else; 0 for any other. */
export function countEmojiOnly(text: string): number {
  const rest = text.replace(EMOJI, (match) => (isPictured(match) ? '' : match));
  return rest.trim() === '' ? countEmojis(text) : 0;
}

/** Whether a text is so short that its emoji are drawn large. */
export function isFewEmoji(text: string): boolean {
  const count = countEmojiOnly(text);
  return count >= 1 && count <= 3;
}

/** Whether a message stands without a bubble, as one to three large emoji. */
export const isBigEmojiMessage = ({ kind, text }: Pick<Message, 'kind' | 'text'>, largeEmoji: boolean): boolean =>
  largeEmoji && (kind ?? 'text') === 'text' && isFewEmoji(text);
