/** Changes the composer's text in a way that the user can undo like typed text. */

import { emojiLengthAtEnd } from '../message/text/emoji';

export interface TextRange {
  from: number;
  to: number;
}

/** Text from elsewhere, with line breaks as the editor uses them. */
export const normalizeLineBreaks = (text: string): string => text.replace(/\r\n?/g, '\n');

export const selectedRange = ({ selectionStart, selectionEnd }: HTMLTextAreaElement): TextRange => ({
  from: selectionStart,
  to: selectionEnd,
});

export const textIn = ({ value }: HTMLTextAreaElement, { from, to }: TextRange): string => value.slice(from, to);

/** The text from the start of the line to the cursor. */
export const textBeforeCaret = ({ value, selectionStart }: HTMLTextAreaElement): string =>
  value.slice(value.lastIndexOf('\n', selectionStart - 1) + 1, selectionStart);

/** Replaces a range and puts the cursor after the new text. */
export function replaceText(editor: HTMLTextAreaElement, { from, to }: TextRange, text: string): void {
  editor.focus({ preventScroll: true });
  editor.setSelectionRange(from, to);
  if (from === to && !text) return;
  // Only this old command adds the change to the field's undo history.
  if (document.execCommand(text ? 'insertText' : 'delete', false, text)) return;
  editor.setRangeText(text, from, to, 'end');
  editor.dispatchEvent(new InputEvent('input', { bubbles: true }));
}

/** Deletes the emoji before the cursor, even if it has several characters. Returns false when there is none. */
export function deleteEmojiBeforeCaret(editor: HTMLTextAreaElement): boolean {
  const { from, to } = selectedRange(editor);
  if (from !== to) return false;
  const length = emojiLengthAtEnd(textBeforeCaret(editor));
  if (length > 0) replaceText(editor, { from: from - length, to: from }, '');
  return length > 0;
}
