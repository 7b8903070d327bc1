import type { ReactNode } from 'react';
import type { Message } from '../../core/records/message';
import { EmojiPicture } from '../../ui/look/EmojiPicture';

/** A flag, a keycap, a person with a skin tone, or any other emoji with its modifiers. */
const ONE_EMOJI = String.raw`(?:\p{RI}\p{RI}|[#*\d]\uFE0F?\u20E3|\p{Emoji_Modifier_Base}\uFE0F?\p{Emoji_Modifier}|\p{Emoji}\uFE0F?(?:[\u{E0020}-\u{E007E}]+\u{E007F})?)`;

/** Several emoji can be joined into one picture, for example a family. */
const EMOJI = new RegExp(`${ONE_EMOJI}(?:\\u200D${ONE_EMOJI})*`, 'gu');

/** Characters such as © and → are text, unless a variation selector after them asks for a picture. */
const isPictured = (emoji: string): boolean => emoji.length > 1 || /\p{Emoji_Presentation}/u.test(emoji);

/** Thousands of pictures would block the page. Real messages have a few dozen. */
const MAX_PICTURES = 100;

/**
 * The text with pictures in place of emoji. In a very long row of them, the last ones stay characters. The words between the
 * pictures have elements of their own, because the text may change.
 */
export const emojifyText = (text: string, size?: number): ReactNode[] =>
  createEmojifier(size)(text).map((part, index) =>
    typeof part === 'string' ? <span key={`words ${index}`}>{part}</span> : part,
  );

/** Returns a function like `emojifyText` for all parts of one message. They have the limit in common. */
export function createEmojifier(size = 18): (text: string) => ReactNode[] {
  let left = MAX_PICTURES;
  return (text) => {
    const parts: ReactNode[] = [];
    let end = 0;
    for (const { 0: emoji, index: start } of text.matchAll(EMOJI)) {
      if (!isPictured(emoji)) continue;
      if (left === 0) break;
      left -= 1;
      if (start > end) parts.push(text.slice(end, start));
      parts.push(<EmojiPicture key={start} emoji={emoji} size={size} />);
      end = start + emoji.length;
    }
    if (end < text.length) parts.push(text.slice(end));
    return parts;
  };
}

/** Flags, skin tones and families are one emoji each. */
export const collectTextEmojis = (text: string): string[] => (text.match(EMOJI) ?? []).filter(isPictured);

/** The length of the emoji at the end of a line. 0 when the line ends with another character. */
export function emojiLengthAtEnd(line: string): number {
  // Most characters are plain letters. For them, searching a long line would take time for nothing.
  if (line.charCodeAt(line.length - 1) < 0x200d) return 0;
  const last = collectTextEmojis(line).at(-1);
  return last && line.endsWith(last) ? last.length : 0;
}

/** The number of emoji in a text without any other characters. Otherwise 0. */
export function countEmojiOnly(text: string): number {
  const rest = text.replace(EMOJI, (match) => (isPictured(match) ? '' : match));
  return rest.trim() === '' ? collectTextEmojis(text).length : 0;
}

/** Whether a text has so few emoji that they are shown large. */
export function isFewEmoji(text: string): boolean {
  const count = countEmojiOnly(text);
  return count >= 1 && count <= 3;
}

/** Whether a message consists of one to three large emoji and has no bubble. */
export const isBigEmojiMessage = ({ kind, text }: Pick<Message, 'kind' | 'text'>, largeEmoji: boolean): boolean =>
  largeEmoji && (kind ?? 'text') === 'text' && isFewEmoji(text);
