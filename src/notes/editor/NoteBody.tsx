import { type Editor, EditorContent, useEditor } from '@tiptap/react';
import { type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { emojiLengthAtEnd } from '../../message/text/emoji';
import { namesOtherSite, shortLinkLabel } from '../../message/text/link-names';
import { openExternalUrl } from '../../platform/browser/external-links';
import { cn } from '../../ui/cn';
import { confirmAction } from '../../ui/layers/confirm-action';
import { findScroller } from '../../ui/find-scroller';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { copiedText } from './copied-text';
import { FormatToolbar } from './FormatToolbar';
import { createNoteFormats } from './note-formats';
import { noteTextToHtml } from '../saving/note-text';
import { KEEP_SPACES, showText } from './show-text';
import styles from './NoteEditor.module.css';

export interface BodyEditor {
  focusStart: () => void;
}

interface NoteBodyProps {
  /** HTML or plain text. The editor shows only the formats that it supports. */
  body: string;
  startsFocused: boolean;
  /** Called with the new HTML, empty when the note has no text, and with the body from which it was made. */
  onChange: (html: string, shown: string) => void;
  ref: Ref<BodyEditor>;
}

/** The text of a note with its formats. Each opened note has its own undo history. */
export function NoteBody({ body, startsFocused, onChange, ref }: NoteBodyProps) {
  /** The body that this editor has last written or received. */
  const known = useRef(body);
  /** The HTML that the editor makes of the body. The stored body stays unchanged until the user edits the text. */
  const shown = useRef<string>(undefined);
  const [extensions] = useState(createNoteFormats);
  const formats = useRef<HTMLDivElement>(null);
  const editor = useEditor({
    extensions,
    content: noteTextToHtml(body),
    parseOptions: KEEP_SPACES,
    autofocus: startsFocused && 'start',
    // The page's security policy forbids scripts to add styles. They are in the style sheet instead.
    injectCSS: false,
    shouldRerenderOnTransaction: false,
    editorProps: {
      attributes: ({ doc }) => ({
        class: cn(styles.text, isBlank(doc) && styles.blank),
        'aria-label': 'Текст заметки',
        role: 'textbox',
        'aria-multiline': 'true',
      }),
      handleDOMEvents: {
        // The editor would handle Escape without any effect. It has to close the note instead.
        keydown: (_view, event) => event.key === 'Escape',
        beforeinput: deleteEmojiBeforeCaret,
      },
      handleClick: (_view, _place, event) => followLink(event),
      handleScrollToSelection: (view) => showBelow(formats.current, view),
      handlePaste: (_view, event) => tellLostPictures(event),
      transformPastedHTML: turnRowsIntoLines,
      clipboardTextSerializer: (_slice, view) => copiedText(view),
    },
    onCreate: (created) => {
      shown.current = htmlOf(created.editor);
    },
    onUpdate: (update) => {
      const html = htmlOf(update.editor);
      if (html === shown.current) return;
      shown.current = html;
      const before = known.current;
      known.current = html;
      onChange(html, before);
    },
  });

  // Before the next key press, which would otherwise bring the old text back.
  useLayoutEffect(() => {
    if (body === known.current) return;
    known.current = body;
    showText(editor, noteTextToHtml(body));
    shown.current = htmlOf(editor);
  }, [editor, body]);
  useImperativeHandle(ref, () => ({ focusStart: () => void editor.commands.focus('start') }), [editor]);

  return (
    <>
      <EditorContent editor={editor} className={styles.body} />
      <FormatToolbar ref={formats} editor={editor} />
    </>
  );
}

/** Whether a note has no text yet: it is a single empty paragraph, whose start and end count as one each. */
const isBlank = ({ content, firstChild }: Editor['state']['doc']): boolean =>
  content.size === 2 && firstChild?.type.name === 'paragraph';

/** Leaves out empty paragraphs at the end: the editor adds one below a list, a quote or code for the cursor. */
const htmlOf = (editor: Editor): string =>
  editor.isEmpty ? '' : editor.getHTML().replace(/(?<!<p><\/p>)(?:<p><\/p>)+$/, '');

/** The formats lie over the text. The editor does not know this, and would leave the cursor behind them. */
function showBelow(formats: Element | null, view: Editor['view']): false {
  const end = formats?.getBoundingClientRect().bottom ?? 0;
  const { top } = view.coordsAtPos(view.state.selection.head);
  if (top < end) findScroller(view.dom)?.scrollBy(0, top - end);
  return false;
}

/** Deletes an emoji as a whole. Firefox would leave half a flag, or a part of a family. */
function deleteEmojiBeforeCaret({ state, dispatch }: Editor['view'], event: InputEvent): boolean {
  if (event.inputType !== 'deleteContentBackward' || event.isComposing || !state.selection.empty) return false;
  const { $from } = state.selection;
  const length = emojiLengthAtEnd($from.nodeBefore?.text ?? '');
  if (length === 0) return false;
  event.preventDefault();
  const deletion = state.tr.delete($from.pos - length, $from.pos);
  // What is typed next keeps the format, for example bold.
  dispatch(deletion.ensureMarks(state.storedMarks ?? $from.marks()).scrollIntoView());
  return true;
}

/** Notes hold only text. The editor leaves out pictures without a word. */
function tellLostPictures({ clipboardData }: ClipboardEvent): false {
  const isPicture = [...(clipboardData?.files ?? [])].some(({ type }) => type.startsWith('image/'));
  if (isPicture || /<img\b/i.test(clipboardData?.getData('text/html') ?? '')) {
    showInAppToast({ id: 'note-pictures', title: 'Заметки', body: 'Картинки в заметки не вставляются, только текст' });
  }
  return false;
}

/**
 * Notes have no tables. The editor would write all cells without a space between them. Tabs show which cells are empty.
 * Cells with paragraphs, as from text documents, have lines of their own.
 */
const turnRowsIntoLines = (html: string): string =>
  html
    .replace(/<(\/?)(?:table|thead|tbody|tfoot|tr)\b/gi, '<$1div')
    .replace(/(?<=(?<!<\/p>\s*)<\/t[dh]>)\s*(?=<t[dh]\b)/gi, '<span style="white-space:pre">\t</span>')
    .replace(/<(\/?)t[dh]\b/gi, '<$1span');

function followLink(event: MouseEvent): boolean {
  const link = event.target instanceof Element ? event.target.closest('a') : null;
  if (!link) return false;
  void openLink(link);
  return true;
}

/** Somebody else may have written the note. When a link names another site than its own, the user decides. */
async function openLink({ href, textContent }: HTMLAnchorElement): Promise<void> {
  const isClear = !namesOtherSite(textContent, href);
  if (isClear || (await confirmAction(`Ссылка ведёт на ${shortLinkLabel(href)}`, 'Открыть')))
    await openExternalUrl(href);
}
