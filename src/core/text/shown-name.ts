import { readWrittenText } from './repair-encoding';

/**
 * The name of a person, chat or file from a record of the service, as it is shown: without signs that nobody sees. Those
 * that turn the direction of writing make a program look like a document, others make two names look the same. Emoji and
 * the scripts whose letters join keep what they need.
 */
export function readShownName(value: unknown): string | undefined {
  return readWrittenText(value)?.replace(HIDDEN_SIGNS, (_sign, kept = '') => kept);
}

const HIDDEN_SIGNS =
  /(\p{Extended_Pictographic}[\p{Emoji_Modifier}\p{Join_Control}\p{Variation_Selector}\u{e0020}-\u{e007f}]+|[#*\d]\ufe0f\u20e3|[\u0600-\u0dff]\p{Join_Control})|\p{Default_Ignorable_Code_Point}|(?!\s)\p{Cc}/gu;
