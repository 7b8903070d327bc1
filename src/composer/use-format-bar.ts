import { useState } from 'react';
import { copyTextToClipboard, readClipboardText } from '../platform/browser/clipboard';
import { normalizeLineBreaks, replaceText, selectedRange, textIn, type TextRange } from './editor-text';
import type { TextField } from './use-text-field';

export type FormatBarCommand = 'copy' | 'cut' | 'paste' | 'selectAll';

/** The text that becomes a link. */
interface LinkTarget {
  range: TextRange;
  label: string;
}

/** The state of the format bar, and the actions of its buttons. */
export function useFormatBar(field: TextField, onError: (text: string) => void) {
  /** The range for the open bar's actions. Without a range, they act at the cursor. */
  const [bar, setBar] = useState<{ range: TextRange | null } | null>(null);
  const [linkTarget, setLinkTarget] = useState<LinkTarget | null>(null);
  const close = () => setBar(null);

  const readSelection = (): TextRange | null => {
    const range = field.ref.current && selectedRange(field.ref.current);
    return range && range.from < range.to ? range : null;
  };

  /** Selecting text opens the bar, and removing the selection closes it. */
  const followSelection = () => {
    const range = readSelection();
    if (range) setBar({ range });
    else setBar((open) => (open?.range ? null : open));
  };

  const applyFormatTag = (token: string) => {
    const editor = field.ref.current;
    if (!editor) return;
    const range = withMarkup(editor.value, bar?.range ?? selectedRange(editor), token);
    replaceText(editor, range, toggleTag(textIn(editor, range), token));
    const caret = range.from + token.length;
    if (range.from === range.to) editor.setSelectionRange(caret, caret);
    close();
  };

  const openLinkDialog = () => {
    const editor = field.ref.current;
    if (!editor) return;
    const range = bar?.range ?? selectedRange(editor);
    setLinkTarget({ range, label: textIn(editor, range) });
  };

  const insertLink = (href: string) => {
    if (!field.ref.current || !linkTarget) return;
    replaceText(field.ref.current, linkTarget.range, writeLink(linkTarget.label, href));
    setLinkTarget(null);
    close();
  };

  const runFormatBarCommand = async (command: FormatBarCommand) => {
    const editor = field.ref.current;
    if (!editor) return;
    if (command === 'selectAll') {
      editor.focus({ preventScroll: true });
      editor.select();
      setBar(editor.value ? { range: selectedRange(editor) } : null);
      return;
    }
    const range = bar?.range ?? selectedRange(editor);
    const before = editor.value;
    /** The clipboard can answer late. If the user has changed the text meanwhile, the command is dropped. */
    const isUnchanged = () => editor.isConnected && editor.value === before;

    if (command === 'paste') {
      editor.focus({ preventScroll: true });
      const text = await readClipboardText().catch(() => null);
      if (text === null) onError('Не удалось прочитать буфер. Используйте системную вставку или Ctrl+V / ⌘V.');
      if (text === null || !isUnchanged()) return;
      if (text) replaceText(editor, range, normalizeLineBreaks(text));
    } else {
      if (range.from === range.to) return;
      const isCopied = await copyTextToClipboard(textIn(editor, range));
      if (!isCopied) onError('Не удалось скопировать текст в буфер обмена.');
      if (!isCopied || !isUnchanged()) return;
      if (command === 'cut') replaceText(editor, range, '');
    }
    close();
  };

  return {
    isOpen: bar !== null,
    hasSelection: Boolean(bar?.range),
    linkTarget,
    open: () => setBar({ range: readSelection() }),
    close,
    closeLinkDialog: () => setLinkTarget(null),
    followSelection,
    applyFormatTag,
    openLinkDialog,
    insertLink,
    runFormatBarCommand,
  };
}

/** The range with the markup around it. A double click on a bold word selects only the word. */
export function withMarkup(text: string, { from, to }: TextRange, token: string): TextRange {
  const [before, after] = [text.slice(0, from), text.slice(to)];
  // "_" is not the markup of an underlined word.
  const isOther = token === '_' && before.endsWith('__');
  const isTagged = from < to && before.endsWith(token) && after.startsWith(token) && !isOther;
  return isTagged ? { from: from - token.length, to: to + token.length } : { from, to };
}

/** Removes the markup from a text, or adds it. Spaces around the text stay outside, where they do not undo the markup. */
export function toggleTag(text: string, token: string): string {
  // On the line of its first marker, a code block has the name of its language.
  const isBlock = token === '```' && text.includes('\n');
  const [opening, closing] = isBlock ? [`${token}\n`, `\n${token}`] : [token, token];
  const words = isBlock ? text : text.trim();
  const isTagged =
    words.length > opening.length + closing.length && words.startsWith(opening) && words.endsWith(closing);
  const changed = isTagged ? words.slice(opening.length, -closing.length) : opening + words + closing;
  const start = text.indexOf(words);
  return text.slice(0, start) + changed + text.slice(start + words.length);
}

/** In a link's markup, a space would end the address. */
export const writeLink = (label: string, href: string): string =>
  `[${(label || href).replace(/[[\]]/g, '\\$&')}](${href.replaceAll(' ', '%20')})`;
