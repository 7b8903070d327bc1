import { type ChainedCommands, type Editor, useEditorState } from '@tiptap/react';
import type { Ref } from 'react';
import { cn } from '../../ui/cn';
import { named } from '../../ui/controls/named';
import styles from './FormatToolbar.module.css';

interface Format {
  label: string;
  title: string;
  /** A sign drawn before the label. It is not part of the button's name, because voice control uses the label. */
  mark?: string;
  run: (chain: ChainedCommands) => ChainedCommands;
  /** The name of the format that the button turns on and off. */
  format?: string;
  /** How the label is drawn. */
  look?: 'sign' | 'mono' | 'bold' | 'italic' | 'strike';
}

const FORMATS: readonly (readonly Format[])[] = [
  [
    { label: '↶', title: 'Отменить', look: 'sign', run: (chain) => chain.undo() },
    { label: '↷', title: 'Повторить', look: 'sign', run: (chain) => chain.redo() },
  ],
  [
    { label: 'Ж', title: 'Жирный', format: 'bold', look: 'bold', run: (chain) => chain.toggleBold() },
    { label: 'К', title: 'Курсив', format: 'italic', look: 'italic', run: (chain) => chain.toggleItalic() },
    { label: 'З', title: 'Зачёркнутый', format: 'strike', look: 'strike', run: (chain) => chain.toggleStrike() },
  ],
  [
    {
      label: 'Список',
      mark: '•',
      title: 'Маркированный список',
      format: 'bulletList',
      run: (chain) => chain.toggleBulletList(),
    },
    {
      label: 'Список',
      mark: '1.',
      title: 'Нумерованный список',
      format: 'orderedList',
      run: (chain) => chain.toggleOrderedList(),
    },
    { label: '“”', title: 'Цитата', format: 'blockquote', look: 'sign', run: (chain) => chain.toggleBlockquote() },
    { label: '</>', title: 'Блок кода', format: 'codeBlock', look: 'mono', run: (chain) => chain.toggleCodeBlock() },
  ],
];

/** The buttons for text formats. The formats at the cursor are marked. */
export function FormatToolbar({ editor, ref }: { editor: Editor; ref: Ref<HTMLDivElement> }) {
  const state = useEditorState({ editor, selector: readFormats });
  return (
    <div ref={ref} className={styles.bar}>
      <div role="toolbar" aria-label="Форматирование заметки" className={styles.toolbar}>
        {FORMATS.map((group, index) => (
          <div key={index} className={styles.group}>
            {group.map(({ label, mark, title, run, format, look }) => (
              <button
                key={title}
                type="button"
                {...named(title)}
                aria-pressed={format ? state.active.includes(format) : undefined}
                disabled={!format && !state.possible.includes(title)}
                className={cn(look && styles[look])}
                // The text keeps the focus, so that the keyboard of a phone stays open.
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => run(editor.chain().focus()).run()}
              >
                <span aria-hidden="true" data-mark={mark}>
                  {label}
                </span>
              </button>
            ))}
          </div>
        ))}
      </div>
    </div>
  );
}

function readFormats({ editor }: { editor: Editor }) {
  const buttons = FORMATS.flat();
  return {
    active: buttons.flatMap(({ format }) => (format && editor.isActive(format) ? format : [])),
    possible: buttons.flatMap(({ title, format, run }) => (!format && run(editor.can().chain()).run() ? title : [])),
  };
}
