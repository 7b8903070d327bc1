/*
 * Shows what falls on the day chosen in the calendar, with birthdays above reminders. The parent
 * looks up both lists for that day beforehand, so nothing is filtered or sorted here. The
 * component keeps no state, and a click on a reminder only hands the note's id to the parent.
 */
import type { FriendBirthday } from '../../contacts/friends/friends-api';
import { userTimeLabel } from '../../core/stores/user-clock';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import { TCIcon } from '../../ui/look/TCIcon';
import type { Note } from '../saving/note-records';
import { noteName } from '../saving/note-text';
import { type CalendarDay, dayOf, shortMonth } from './calendar-days';
import styles from './Calendar.module.css';

interface CalendarDayDetailsProps {
  selected: CalendarDay;
  now: Date;
  notes: readonly Note[];
  birthdays: readonly FriendBirthday[];
  onOpenNote: (noteId: string) => void;
}

/**
 * Shared by the avatars of all people in the list, so the colours do not depend on the person.
 */
const FACE = { bg: '#fff', fg: '#0075FF' };

/** The reminders and birthdays of the selected day. */
export function CalendarDayDetails({ selected, now, notes, birthdays, onOpenNote }: CalendarDayDetailsProps) {
  // A day without entries shows no section at all, not even its date.
  if (notes.length === 0 && birthdays.length === 0) return null;
  const { day, month, year } = selected;
  const today = dayOf(now);
  // The year is left out, as in the month-and-day key that groups the birthdays.
  const isToday = day === today.day && month === today.month;
  return (
    <section className={styles.details}>
      <h3>{`${day} ${shortMonth(month)} ${year}`}</h3>
      {birthdays.length > 0 && (
        <>
          <h4>
            <EmojiPicture emoji="🎂" size={15} /> Дни рождения · {birthdays.length}
          </h4>
          {birthdays.map(({ userId, name, avatar }) => (
            <div key={userId} className={styles.person}>
              <PlainAvatar initials={initialOf(name)} color={FACE} avatar={avatar} size={36} />
              <b>{name}</b>
              {isToday && (
                <span>
                  <EmojiPicture emoji="🎉" size={15} /> Сегодня!
                </span>
              )}
            </div>
          ))}
        </>
      )}
      {notes.length > 0 && (
        <>
          <h4>
            <TCIcon name="bell" size={14} /> Напоминания
          </h4>
          {notes.map((note) => (
            <button key={note.id} type="button" className={styles.event} onClick={() => onOpenNote(note.id)}>
              <time>{userTimeLabel(note.reminder?.at)}</time>
              <span>{noteName(note, 50, 'Заметка')}</span>
              <TCIcon name="chev-r" size={16} />
            </button>
          ))}
        </>
      )}
    </section>
  );
}

/**
 * Array.from splits by code points, so a name that starts with an emoji does not yield half a
 * surrogate pair. An empty name gives "?".
 */
const initialOf = (name: string): string => (Array.from(name)[0] ?? '?').toUpperCase();
