/*
 * Shows a collapsible list of reminders whose heading gives their number even while it is closed.
 * The notes arrive already filtered and sorted, and are drawn in that order. A click on an entry
 * passes its note's id to the parent.
 */
import { useState } from 'react';
import { TCIcon } from '../../ui/look/TCIcon';
import type { Note } from '../saving/note-records';
import { noteName } from '../saving/note-text';
import { upcomingTimeLabel } from './calendar-days';
import styles from './Calendar.module.css';

interface UpcomingRemindersProps {
  notes: readonly Note[];
  now: Date;
  onOpenNote: (noteId: string) => void;
}

/** The upcoming reminders, the next one first. The list is closed until the user opens it. */
export function UpcomingReminders({ notes, now, onOpenNote }: UpcomingRemindersProps) {
  const [isOpen, setOpen] = useState(false);
  // This return has to stay below the hook, since React needs the same hooks on each render. The
  // open state also survives while the list is empty.
  if (notes.length === 0) return null;
  return (
    <section className={styles.upcoming}>
      <button type="button" aria-expanded={isOpen} className={styles.upcomingHead} onClick={() => setOpen(!isOpen)}>
        <TCIcon name="bell" size={18} />
        <b>{`Предстоящие напоминания (${notes.length})`}</b>
        <TCIcon name="chev-r" size={16} className={styles.chevron} />
      </button>
      {isOpen &&
        notes.map((note) => (
          <button key={note.id} type="button" className={styles.coming} onClick={() => onOpenNote(note.id)}>
            <b>{note.reminder?.label}</b>
            <span>{noteName(note, 40, '')}</span>
            <time>{upcomingTimeLabel(note.reminder?.at ?? '', now)}</time>
          </button>
        ))}
    </section>
  );
}
