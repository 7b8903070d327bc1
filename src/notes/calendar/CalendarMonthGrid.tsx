/*
 * Draws the calendar cells as buttons and turns key presses into focus moves or month changes. The
 * parent owns the shown month and the chosen day; a click or a page key only reports back through
 * the callbacks. On each render one cell is picked as the tab stop, and the arrow keys then move
 * the browser's focus directly, without any state. Marks come from two maps with different keys:
 * reminders belong to a full date, birthdays to a month and day.
 */
import type { KeyboardEvent } from 'react';
import type { FriendBirthday } from '../../contacts/friends/friends-api';
import { localFormat } from '../../core/stores/date-formats';
import { cn } from '../../ui/cn';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import type { Note } from '../saving/note-records';
import { type CalendarDay, dateKey, type DayCell, dayOf, monthDayKey } from './calendar-days';
import styles from './Calendar.module.css';

interface CalendarMonthGridProps {
  cells: readonly DayCell[];
  year: number;
  now: Date;
  selected: CalendarDay | null;
  reminders: ReadonlyMap<string, readonly Note[]>;
  /**
   * The keys have no year: "12-24" here, but "2025-12-24" in the reminders.
   */
  birthdays: ReadonlyMap<string, readonly FriendBirthday[]>;
  onSelect: (day: CalendarDay) => void;
  onMonthStep: (step: number) => void;
}

/**
 * Offsets in the list of cells. A week is seven cells, so up and down move by 7.
 */
const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };
const DATE = localFormat({ day: 'numeric', month: 'long', year: 'numeric' });

/** The days of six weeks. The keyboard stops once at the grid, and the arrow keys move between the days. */
export function CalendarMonthGrid({
  cells,
  year,
  now,
  selected,
  reminders,
  birthdays,
  onSelect,
  onMonthStep,
}: CalendarMonthGridProps) {
  const today = dateKey(now);
  const chosen = selected && dateKey(new Date(selected.year, selected.month, selected.day));
  // Cells of the neighbouring months must not become the tab stop.
  const isShown = ({ thisMonth, date }: DayCell) => thisMonth && date.getFullYear() === year;
  // The order sets the priority: the chosen day, then today. Without a chosen day the key is null,
  // which matches no cell and gives -1.
  const marked = [chosen, today].map((key) => cells.findIndex((cell) => isShown(cell) && dateKey(cell.date) === key));
  // If neither day is in the shown month, the first of the month takes the tab stop. In October
  // 2025, which starts on a Wednesday, that is index 2.
  const focused = marked.find((index) => index >= 0) ?? cells.findIndex(isShown);

  const handleKeyDown = (event: KeyboardEvent<HTMLDivElement>) => {
    // The arithmetic below needs the day buttons to be the only children of this element, in the
    // order of the cells.
    const days = [...event.currentTarget.children];
    const step = STEPS[event.key];
    // Beyond either end there is no button: ArrowUp from index 3 looks for index -4 and finds
    // undefined, so the focus stays.
    const next = step ? days[days.indexOf(event.target as Element) + step] : undefined;
    if (next instanceof HTMLElement) next.focus();
    else if (event.key === 'PageUp' || event.key === 'PageDown') onMonthStep(event.key === 'PageUp' ? -1 : 1);
    else return;
    // Reached only when the key was used here, so the page does not scroll as well. Other keys
    // keep their usual effect.
    event.preventDefault();
  };

  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- the keys of its buttons
    <div className={styles.cells} onKeyDown={handleKeyDown}>
      {cells.map((cell, index) => {
        const key = dateKey(cell.date);
        const born = birthdays.get(monthDayKey(cell.date))?.length ?? 0;
        return (
          <button
            // The index as key keeps the focus at its place when the month changes.
            key={index}
            type="button"
            tabIndex={index === focused ? 0 : -1}
            aria-label={nameOf(cell.date, born, reminders.has(key))}
            aria-current={key === today && cell.thisMonth ? 'date' : undefined}
            aria-pressed={key === chosen && cell.thisMonth}
            className={cn(styles.day, !cell.thisMonth && styles.other)}
            onClick={() => onSelect(dayOf(cell.date))}
          >
            <b>{cell.day}</b>
            <span className={styles.marks}>
              {born > 0 && (
                <span className={styles.cake} title={birthdayLabel(born)}>
                  <EmojiPicture emoji="🎂" size={15} />
                  {born > 1 && <span>{born}</span>}
                </span>
              )}
              {reminders.has(key) && <i className={styles.dot} title="Напоминание" />}
            </span>
          </button>
        );
      })}
    </div>
  );
}

const birthdayLabel = (count: number): string => `${count} ${count === 1 ? 'день рождения' : 'дней рождения'}`;

/**
 * The spoken name replaces the bare number and the small marks of a cell. Parts that do not apply
 * are false and are filtered out, so a day without entries is just its date.
 */
const nameOf = (date: Date, birthdays: number, hasReminder: boolean): string =>
  [DATE.format(date), birthdays > 0 && birthdayLabel(birthdays), hasReminder && 'напоминание']
    .filter(Boolean)
    .join(', ');
