import { truncateText } from './preview-text';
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

/** Longer than the name of any browser with its version, and too short for a convincing message. */
const DEVICE_NAME_LENGTH = 40;

/** Reads the name that a device gives itself, in one short line. A stranger may have written it to deceive the user. */
export const readDeviceName = (value: unknown): string =>
  truncateText((readShownName(value) ?? '').replace(/\s+/g, ' ').trim(), DEVICE_NAME_LENGTH);
