/*
 * Lets the user pick a day in a month grid and then a time, and reports each change as one
 * complete local date and time. The value, the open view and the displayed month come in as props,
 * and every change to them goes back through a callback. `MonthView` and `TimeView` build the new
 * date from the parsed value and the part that changed, so a new day keeps the time and a new time
 * keeps the day.
 */
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { IconBtn } from './IconBtn';
import {
  DATE_PICKER_MONTHS,
  DATE_PICKER_WEEKDAYS,
  formatPickerDateTime,
  monthGrid,
  padDatePart,
  parsePickerDate,
} from './picker-dates';
import { TCIcon } from '../look/TCIcon';
import { TimePartField } from './TimePartField';
import styles from './DateTimePicker.module.css';

interface DateTimePickerProps {
  /** The chosen time as local text, YYYY-MM-DDTHH:MM. Empty if there is none. */
  value: string;
  onChange: (value: string) => void;
  /** Earlier days cannot be chosen. On the day itself, any time can. */
  min?: string;
  view: 'date' | 'time';
  onViewChange: (view: 'date' | 'time') => void;
  /** The displayed month, from 0. */
  month: number;
  year: number;
  onMonthChange: (month: number, year: number) => void;
}

/** For choosing a day and then a time. The caller keeps the value and the displayed month. */
export function DateTimePicker(props: DateTimePickerProps) {
  const { value, view, onViewChange } = props;
  const timeTab = useRef<HTMLButtonElement>(null);
  // While this is null, the tabs show their plain names and the time tab is disabled, so a day has
  // to come first.
  const date = parsePickerDate(value);
  const day = date && `${date.getDate()} ${DATE_PICKER_MONTHS[date.getMonth()]?.slice(0, 3)} ${date.getFullYear()}`;
  const time = date && `${padDatePart(date.getHours())}:${padDatePart(date.getMinutes())}`;
  return (
    <div className={styles.picker}>
      <div className={styles.tabs}>
        <button
          type="button"
          className={styles.tab}
          aria-pressed={view === 'date'}
          onClick={() => onViewChange('date')}
        >
          <TCIcon name="calendar" size={18} />
          <span>{day ?? 'Дата'}</span>
        </button>
        <button
          ref={timeTab}
          type="button"
          className={styles.tab}
          aria-pressed={view === 'time'}
          disabled={!date}
          onClick={() => onViewChange('time')}
        >
          <TCIcon name="clock" size={18} />
          <span>{time ?? 'Время'}</span>
        </button>
      </div>
      {view === 'date' ? (
        // The calendar closes after a choice, so the focus moves to the time.
        <MonthView {...props} date={date} onChosen={() => timeTab.current?.focus()} />
      ) : (
        <TimeView {...props} date={date} />
      )}
    </div>
  );
}

type ViewProps = DateTimePickerProps & { date: Date | null };

function MonthView(props: ViewProps & { onChosen: () => void }) {
  const { date, onChange, min, onViewChange, month, year, onMonthChange, onChosen } = props;
  // A day is disabled only if its last minute, 23:59, is before this. With a minimum of 10 May
  // 15:00, 9 May is disabled and 10 May is not.
  const earliest = parsePickerDate(min);
  // Taken once when the calendar mounts, so later renders mark the same day as today.
  const [today] = useState(() => new Date().toDateString());

  const showMonth = (step: number) => {
    // `Date` carries the month into the year: month 11 plus 1 in 2024 becomes January 2025, and
    // month 0 minus 1 becomes December of the year before. Day 1 exists in every month, so no
    // short month is skipped.
    const shown = new Date(year, month + step, 1);
    onMonthChange(shown.getMonth(), shown.getFullYear());
  };
  const choose = (day: number) => {
    // The time can get the focus only after the day is set.
    flushSync(() => {
      // Keeps the time already chosen; the first choice of a day starts at 12:00.
      onChange(formatPickerDateTime(new Date(year, month, day, date?.getHours() ?? 12, date?.getMinutes() ?? 0)));
      onViewChange('time');
    });
    // The time tab is disabled without a date and could not take the focus. This relies on the
    // caller storing the new value during `onChange`.
    onChosen();
  };

  return (
    <div>
      <div className={styles.month}>
        <IconBtn icon="chev-l" title="Предыдущий месяц" onClick={() => showMonth(-1)} />
        <span aria-live="polite">{`${DATE_PICKER_MONTHS[month]} ${year}`}</span>
        <IconBtn icon="chev-r" title="Следующий месяц" onClick={() => showMonth(1)} />
      </div>
      <div className={styles.days}>
        {DATE_PICKER_WEEKDAYS.map((weekday) => (
          <span key={weekday} className={styles.weekday}>
            {weekday}
          </span>
        ))}
        {monthGrid(year, month).map((day, place) => {
          // An empty cell holds the place, so the days after it stay under their weekdays.
          if (day === null) return <span key={place} />;
          // This text has no time in it, so a value of 14:30 still matches its day.
          const shown = new Date(year, month, day).toDateString();
          return (
            <button
              key={place}
              type="button"
              className={styles.day}
              aria-pressed={shown === date?.toDateString()}
              aria-current={shown === today ? 'date' : undefined}
              disabled={earliest !== null && new Date(year, month, day, 23, 59) < earliest}
              onClick={() => choose(day)}
            >
              {day}
            </button>
          );
        })}
      </div>
    </div>
  );
}

function TimeView({ date, onChange }: ViewProps) {
  const setTime = (hours: number, minutes: number) => {
    // Without a day there is no date to put the time into, so the input is ignored.
    if (!date) return;
    onChange(formatPickerDateTime(new Date(date.getFullYear(), date.getMonth(), date.getDate(), hours, minutes)));
  };
  // The 0 only serves the arithmetic; without a date the field gets null. Steps wrap within the
  // day: 23 plus 1 gives 48 % 24 = 0, and 0 minus 1 gives 23. The date does not change.
  const hours = date?.getHours() ?? 0;
  // A step first rounds to the nearest five: 52 becomes 50, and one step up gives 55. From 55 the
  // next gives 120 % 60 = 0, and the added 60 keeps a step down from 0 positive, at 55.
  const minutes = date?.getMinutes() ?? 0;
  return (
    <div className={styles.time}>
      <TimePartField
        label="Часы"
        stepLabels={{ up: 'Час +1', down: 'Час -1' }}
        part={date && hours}
        max={23}
        onChange={(typed) => setTime(typed, minutes)}
        onStep={(direction) => setTime((hours + direction + 24) % 24, minutes)}
      />
      :
      <TimePartField
        label="Минуты"
        stepLabels={{ up: 'Минуты +5', down: 'Минуты -5' }}
        part={date && minutes}
        max={59}
        onChange={(typed) => setTime(hours, typed)}
        // Moves in steps of five minutes. The hour stays.
        onStep={(direction) => setTime(hours, (Math.round(minutes / 5) * 5 + direction * 5 + 60) % 60)}
      />
    </div>
  );
}
