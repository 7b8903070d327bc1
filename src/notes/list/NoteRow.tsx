/*
 * Draws a note as a list item: a large button opens it, and two small ones beside it pin and
 * delete it. The row keeps no state and reports each press through a callback with the note's id.
 * `memo` skips rows whose props are unchanged, which works only while the list passes the same
 * functions on each render.
 */
import { memo } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import { cn } from '../../ui/cn';
import { shielded } from '../../ui/second-press';
import { TCIcon } from '../../ui/look/TCIcon';
import { noteColorClass } from '../editor/note-colors';
import type { Note } from '../saving/note-records';
import { beginningOf, noteName, noteText } from '../saving/note-text';
import { formatNoteTime } from '../editor/note-times';
import styles from './NoteRow.module.css';

interface NoteRowProps {
  note: Note;
  /**
   * One moment shared by the rows of a list. A new value gets past `memo`, which is how the
   * relative times are renewed.
   */
  now: number;
  onOpen: (noteId: string) => void;
  /**
   * `pinned` is the wanted state: the row passes the opposite of the current one.
   */
  onPin: (noteId: string, pinned: boolean) => void;
  onDelete: (noteId: string) => void;
}

/** One note in the list. The list decides whether it looks like a card or a line. */
export const NoteRow = memo(function NoteRow({ note, now, onOpen, onPin, onDelete }: NoteRowProps) {
  const { id, pinned, reminder, updatedAt, refusal } = note;
  // If this is empty, the row has no text line. A refusal takes its place, so the reason is seen
  // instead of the text.
  const preview = beginningOf(noteText(note), 80);
  // Also part of the labels of the small buttons, so that a screen reader can tell those of
  // different rows apart.
  const name = noteName(note, 40, 'Без названия');
  // Names what a press will do, not the present state.
  const pinTitle = pinned ? 'Открепить' : 'Закрепить';
  return (
    <li className={cn(styles.note, noteColorClass(note.color))}>
      <button type="button" data-note-id={id} className={styles.open} onClick={() => onOpen(id)}>
        <span className={styles.head}>
          <i className={styles.dot} />
          <b>{name}</b>
          {pinned && <TCIcon name="pin" size={14} className={styles.flag} />}
          {reminder && !reminder.fired && <TCIcon name="bell" size={14} className={styles.bell} />}
        </span>
        {refusal ? (
          <span className={cn(styles.text, styles.refusal)}>{`Не сохранено: ${refusal}`}</span>
        ) : (
          preview && <span className={styles.text}>{preview}</span>
        )}
        <time dateTime={updatedAt}>{formatNoteTime(updatedAt, now)}</time>
      </button>
      <span className={styles.actions}>
        <IconBtn
          icon="pin"
          size={16}
          title={pinTitle}
          aria-label={`${pinTitle} «${name}»`}
          className={cn(pinned && styles.pinned)}
          onClick={shielded(() => onPin(id, !pinned))}
        />
        <IconBtn
          icon="trash"
          size={16}
          title="Удалить"
          aria-label={`Удалить «${name}»`}
          className={styles.danger}
          onClick={() => onDelete(id)}
        />
      </span>
    </li>
  );
});
