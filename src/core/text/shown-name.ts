import { readWrittenText } from './repair-encoding';

/**
 * Reads the name of a person, chat or file, and removes invisible characters. Some of them reverse the writing
 * direction, so that a program looks like a document. Others make two different names look the same. Emoji and joined
 * scripts keep the characters they need.
 */
export function readShownName(value: unknown): string | undefined {
  return readWrittenText(value)?.replace(HIDDEN_SIGNS, (_sign, kept = '') => kept);
}

const HIDDEN_SIGNS =
  /(\p{Extended_Pictographic}[\p{Emoji_Modifier}\p{Join_Control}\p{Variation_Selector}\u{e0020}-\u{e007f}]+|[#*\d]\ufe0f\u20e3|[\u0600-\u0dff]\p{Join_Control})|\p{Default_Ignorable_Code_Point}|(?!\s)\p{Cc}/gu;
