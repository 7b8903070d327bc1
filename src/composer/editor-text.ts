/** Changes to the text of the composer that count as the user's own: they can be undone like typed ones. */

import { countEmojis } from '../message/text/emoji';

export interface TextRange {
  from: number;
  to: number;
}

/** Text from elsewhere, with the line breaks that the editor uses. */
export const normalizeLineBreaks = (text: string): string => text.replace(/\r\n?/g, '\n');

export const selectedRange = ({ selectionStart, selectionEnd }: HTMLTextAreaElement): TextRange => ({
  from: selectionStart,
  to: selectionEnd,
});

export const textIn = ({ value }: HTMLTextAreaElement, { from, to }: TextRange): string => value.slice(from, to);

/** The line of the caret, as far as the caret. */
export const textBeforeCaret = ({ value, selectionStart }: HTMLTextAreaElement): string =>
  value.slice(value.lastIndexOf('\n', selectionStart - 1) + 1, selectionStart);

/** Puts a text in place of a range and the caret behind it. */
export function replaceText(editor: HTMLTextAreaElement, { from, to }: TextRange, text: string): void {
  editor.focus({ preventScroll: true });
  editor.setSelectionRange(from, to);
  if (from === to && !text) return;
  // The one way to change a text field that its undo history knows of.
  if (document.execCommand(text ? 'insertText' : 'delete', false, text)) return;
  editor.setRangeText(text, from, to, 'end');
  editor.dispatchEvent(new InputEvent('input', { bubbles: true }));
}

/** Deletes the emoji before the caret as one, however many characters it is made of; false when there is none. */
export function deleteEmojiBeforeCaret(editor: HTMLTextAreaElement): boolean {
  const { from, to } = selectedRange(editor);
  if (from !== to) return false;
  const length = emojiLengthAtEnd(textBeforeCaret(editor));
  if (length > 0) replaceText(editor, { from: from - length, to: from }, '');
  return length > 0;
}

/** How many characters of a line's end belong to one emoji; 0 for any other last sign. */
export function emojiLengthAtEnd(line: string): number {
  const last = lastCluster(line);
  return last.length > 1 && countEmojis(last) > 0 ? last.length : 0;
}

function lastCluster(line: string): string {
  // Most signs are plain letters, for which a long line need not be taken apart.
  if (line.charCodeAt(line.length - 1) < 0x200d) return line.slice(-1);
  if (!('Segmenter' in Intl)) return Array.from(line).at(-1) ?? '';
  return Array.from(new Intl.Segmenter('ru', { granularity: 'grapheme' }).segment(line)).at(-1)?.segment ?? '';
}
