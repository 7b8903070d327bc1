/*
 * Combines the month grid, the details of the chosen day and the list of upcoming reminders. The
 * shown month and the chosen day are separate states, so paging through months leaves the details
 * in place. Notes are grouped by day on each render, and the grid and the details read the same
 * maps, so their contents agree. Birthdays come from a query for friends, completed with people
 * from the chats.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { type FriendBirthday, friendsApi } from '../../contacts/friends/friends-api';
import { ownKey } from '../../core/api/query-client';
import { useChatStore } from '../../core/stores/chat-store';
import { IconBtn } from '../../ui/controls/IconBtn';
import { DATE_PICKER_MONTHS, DATE_PICKER_WEEKDAYS } from '../../ui/controls/picker-dates';
import type { Note } from '../saving/note-records';
import { useMinute } from '../../ui/hooks/use-minute';
import {
  buildMonthCells,
  type CalendarDay,
  dateKey,
  dayOf,
  groupBirthdays,
  groupReminders,
  mergeBirthdays,
  monthDayKey,
  upcomingNotes,
} from './calendar-days';
import { CalendarDayDetails } from './CalendarDayDetails';
import { CalendarMonthGrid } from './CalendarMonthGrid';
import { UpcomingReminders } from './UpcomingReminders';
import styles from './Calendar.module.css';

/**
 * One constant array, because a new empty one on each render would make the memo of the birthdays
 * useless while there is no data.
 */
const NO_FRIENDS: FriendBirthday[] = [];

interface NotesCalendarProps {
  notes: readonly Note[];
  onOpenNote: (noteId: string) => void;
}

/** A month with reminders and birthdays, the selected day, and the upcoming reminders. */
export function NotesCalendar({ notes, onOpenNote }: NotesCalendarProps) {
  // Only the year and month are used from this state.
  const [{ year, month }, setShown] = useState(() => dayOf(new Date()));
  const [selected, setSelected] = useState<CalendarDay | null>(null);
  const now = new Date(useMinute());
  // Both depend on the time zone, which can change.
  const cells = buildMonthCells(year, month);
  const reminders = groupReminders(notes);
  // Passing the day as text lets the memo compare it by value. A new Date object on each render
  // would always count as a change.
  const birthdays = useBirthdaysByDay(dateKey(now));

  // The first day exists in every month, and Date carries the month over the year: December is 11,
  // so a step of 1 gives 12, which is January of the next year.
  const showMonth = (step: number) => setShown(dayOf(new Date(year, month + step, 1)));
  const showToday = () => {
    // Read from the clock at the click, not taken from the last render. Today is both shown and
    // selected.
    const today = dayOf(new Date());
    setShown(today);
    setSelected(today);
  };
  // The selected day as a date, from which the keys of both maps are made.
  const date = selected && new Date(selected.year, selected.month, selected.day);

  return (
    <div className={styles.calendar}>
      <section className={styles.month}>
        <header>
          <IconBtn icon="chev-l" title="Предыдущий месяц" onClick={() => showMonth(-1)} />
          <button type="button" title="Сегодня" aria-live="polite" className={styles.monthName} onClick={showToday}>
            {`${DATE_PICKER_MONTHS[month]} ${year}`}
          </button>
          <IconBtn icon="chev-r" title="Следующий месяц" onClick={() => showMonth(1)} />
        </header>
        <div className={styles.week} aria-hidden="true">
          {DATE_PICKER_WEEKDAYS.map((weekday) => (
            <span key={weekday}>{weekday}</span>
          ))}
        </div>
        <CalendarMonthGrid
          cells={cells}
          year={year}
          now={now}
          selected={selected}
          reminders={reminders}
          birthdays={birthdays}
          onSelect={setSelected}
          onMonthStep={showMonth}
        />
      </section>
      <div className={styles.side}>
        {selected && date && (
          <CalendarDayDetails
            selected={selected}
            now={now}
            notes={reminders.get(dateKey(date)) ?? []}
            birthdays={birthdays.get(monthDayKey(date)) ?? []}
            onOpenNote={onOpenNote}
          />
        )}
        <UpcomingReminders notes={upcomingNotes(notes, now.getTime())} now={now} onOpenNote={onOpenNote} />
      </div>
    </div>
  );
}

/** The birthdays by day. If the friends cannot be loaded, the people from the user's chats are still there. */
function useBirthdaysByDay(today: string): Map<string, FriendBirthday[]> {
  const chats = useChatStore((state) => state.chats);
  const { data } = useQuery({
    queryKey: ownKey('friends-birthdays'),
    queryFn: friendsApi.getFriendBirthdays,
    refetchOnWindowFocus: false,
  });
  const friends = data?.birthdays ?? NO_FRIENDS;
  // The added time matters: a date alone, such as "2025-12-24", is parsed as UTC and could become
  // the previous local day. With T00:00 it is local midnight, from which the days until a birthday
  // are counted.
  return useMemo(
    () => groupBirthdays(mergeBirthdays(friends, chats, new Date(`${today}T00:00`))),
    [friends, chats, today],
  );
}
