/*
 * Draws one month as a grid of day buttons and reports a press as text like "2025-03-07". Only the
 * shown month and today are its own state; the picked days come from the parent, so a press marks
 * nothing until new props arrive. Days and months are compared as text, which works because the
 * year comes first and the parts have a fixed width.
 */
import { useState } from 'react';
import { localFormat } from '../../core/stores/date-formats';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import {
  DATE_PICKER_MONTHS,
  DATE_PICKER_WEEKDAYS,
  formatPickerDateTime,
  monthGrid,
  padDatePart,
} from '../../ui/controls/picker-dates';
import styles from './MiniCalendar.module.css';

interface MiniCalendarProps {
  /** Days as "2025-03-07"; empty when no day is picked. */
  from: string;
  to: string;
  /** The first day of a range, while the second day is not picked yet. */
  pendingStart: string | null;
  onPick: (day: string) => void;
}

const DAY = localFormat({ day: 'numeric', month: 'long' });

/** A calendar of one month at a time. It ends with today. */
export function MiniCalendar({ from, onPick, ...days }: MiniCalendarProps) {
  // Read once, when the calendar appears. If it stays open past midnight, it still ends with the
  // earlier day.
  const [today] = useState(() => formatPickerDateTime().slice(0, 10));
  // Only the first render uses the picked day; later picks do not move the calendar to another
  // month.
  const [shown, setShown] = useState(() => (from || today).slice(0, 7));
  const [year = 0, month = 1] = shown.split('-').map(Number);
  // Date carries the month over the end of a year: from "2025-01", a step of -1 gives month index
  // -1, which is December 2024. Day 1 exists in every month, so no step can skip one.
  const showMonth = (step: number) => setShown(formatPickerDateTime(new Date(year, month - 1 + step, 1)).slice(0, 7));

  return (
    <div>
      <div className={styles.head}>
        <IconBtn icon="chev-l" title="Предыдущий месяц" onClick={() => showMonth(-1)} />
        <b aria-live="polite">{`${DATE_PICKER_MONTHS[month - 1]} ${year}`}</b>
        <IconBtn
          icon="chev-r"
          title="Следующий месяц"
          disabled={shown >= today.slice(0, 7)}
          onClick={() => showMonth(1)}
        />
      </div>
      <div className={styles.month}>
        {DATE_PICKER_WEEKDAYS.map((weekday) => (
          <span key={weekday} className={styles.weekday}>
            {weekday}
          </span>
        ))}
        {monthGrid(year, month - 1).map((number, place) => {
          // An empty cell keeps the days after it under their weekdays.
          if (number === null) return <span key={place} />;
          const day = `${shown}-${padDatePart(number)}`;
          return (
            <button
              key={place}
              type="button"
              disabled={day > today}
              aria-label={DAY.format(new Date(year, month - 1, number))}
              aria-pressed={[from, days.to, days.pendingStart].includes(day)}
              className={cn(styles.day, day === today && styles.today, bandOf(day, { from, ...days }))}
              onClick={() => onPick(day)}
            >
              <span>{number}</span>
            </button>
          );
        })}
      </div>
    </div>
  );
}

/** The position of a day in the band of picked days. */
function bandOf(day: string, { from, to, pendingStart }: Omit<MiniCalendarProps, 'onPick'>): string | undefined {
  // A single day gets no band, and neither does a range whose second day is still awaited. From
  // the 7th to the 10th, the 8th and 9th are only inside, while the 7th is also first and the 10th
  // also last.
  if (!from || pendingStart || from === to || day < from || day > to) return undefined;
  return cn(styles.inside, day === from && styles.first, day === to && styles.last);
}
