import { type Editor, EditorContent, useEditor } from '@tiptap/react';
import StarterKit from '@tiptap/starter-kit';
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { openExternalUrl } from '../platform/external-links';
import { FormatToolbar } from './FormatToolbar';
import { noteTextToHtml } from './note-text';
import styles from './NoteEditor.module.css';

export interface BodyEditor {
  focusStart: () => void;
}

interface NoteBodyProps {
  /** HTML or plain text; only what the editor knows of it is shown. */
  body: string;
  startsFocused: boolean;
  /** Gets HTML; empty when nothing is written. */
  onChange: (html: string) => void;
  ref: Ref<BodyEditor>;
}

/** The text of a note with its formats. Whatever note it is opened with, it has a history of its own. */
export function NoteBody({ body, startsFocused, onChange, ref }: NoteBodyProps) {
  /** The body as this editor has written or taken it. */
  const known = useRef(body);
  /** What the editor makes of it; until the user changes that, the body stays as it was. */
  const shown = useRef<string>(undefined);
  const [extensions] = useState(() => [StarterKit.configure({ link: { openOnClick: false } })]);
  const editor = useEditor({
    extensions,
    content: noteTextToHtml(body),
    autofocus: startsFocused && 'start',
    // The page's policy lets no script add styles; they stand with the others.
    injectCSS: false,
    shouldRerenderOnTransaction: false,
    editorProps: {
      attributes: {
        class: styles.text ?? '',
        'aria-label': 'Текст заметки',
        role: 'textbox',
        'aria-multiline': 'true',
      },
      // The editor would use the key up for nothing; it closes the note.
      handleDOMEvents: { keydown: (_view, event) => event.key === 'Escape' },
      handleClick: (_view, _place, event) => followLink(event),
    },
    onCreate: (created) => {
      shown.current = htmlOf(created.editor);
    },
    onUpdate: (update) => {
      const html = htmlOf(update.editor);
      if (html === shown.current) return;
      shown.current = html;
      known.current = html;
      onChange(html);
    },
  });

  useEffect(() => {
    if (body === known.current) return;
    known.current = body;
    takeOver(editor, body);
    shown.current = htmlOf(editor);
  }, [editor, body]);
  useImperativeHandle(ref, () => ({ focusStart: () => void editor.commands.focus('start') }), [editor]);

  return (
    <>
      <FormatToolbar editor={editor} />
      <EditorContent editor={editor} className={styles.body} />
    </>
  );
}

/** An empty paragraph is no text; the editor keeps one below a list, a quote or code, for the cursor. */
const htmlOf = (editor: Editor): string => (editor.isEmpty ? '' : editor.getHTML().replace(/(?:<p><\/p>)+$/, ''));

/** Shows what was written elsewhere: that is no change of this editor's, and nothing that it could take back. */
function takeOver(editor: Editor, body: string): void {
  const { from, to } = editor.state.selection;
  editor
    .chain()
    .setMeta('addToHistory', false)
    .setContent(noteTextToHtml(body), { emitUpdate: false })
    .setTextSelection({ from, to })
    .run();
}

function followLink(event: MouseEvent): boolean {
  const link = event.target instanceof Element ? event.target.closest('a') : null;
  if (!link) return false;
  void openExternalUrl(link.href);
  return true;
}
