/*
 * Turns the times of notes and reminders into short labels, relative when they are near and a date
 * when they are far. Both formatters measure the distance to `now` and test the limits from the
 * smallest up, so each branch relies on those before it.
 */
import { parsePickerDate } from '../../ui/controls/picker-dates';
import { localFormat, momentFormat } from '../../core/stores/date-formats';
import { userTimeLabel } from '../../core/stores/user-clock';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

const WEEKDAY = localFormat({ weekday: 'short', day: 'numeric', month: 'short' });
const DAY = localFormat({ day: 'numeric', month: 'short', year: 'numeric' });
export const DAY_AND_TIME = momentFormat({
  day: 'numeric',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
});

/** How long ago a note was changed. After a day it is the date. */
export function formatNoteTime(time: string, now = Date.now()): string {
  const date = parsePickerDate(time);
  if (!date) return '';
  const passed = now - date.getTime();
  // A time slightly in the future, from a device whose clock is ahead, gives a negative number and
  // ends here too.
  if (passed < MINUTE_MS) return 'только что';
  // Rounded down: after 119 seconds it is still 1 minute.
  if (passed < HOUR_MS) return `${Math.floor(passed / MINUTE_MS)} мин назад`;
  if (passed < DAY_MS) return userTimeLabel(date);
  return (passed < 7 * DAY_MS ? WEEKDAY : DAY).format(date);
}

/** When a reminder rings. */
export function formatReminderTime(time: string, now = Date.now()): string {
  const left = Date.parse(time) - now;
  if (left <= 0) return 'Просрочено';
  // Rounded up, so the last second still reads as 1 minute and not as 0.
  if (left < HOUR_MS) return `через ${Math.ceil(left / MINUTE_MS)} мин`;
  if (left < DAY_MS) return userTimeLabel(time);
  return DAY_AND_TIME.format(Date.parse(time));
}

/** A time some minutes later, without seconds. */
export function minutesLater(date: Date, minutes: number): Date {
  const later = new Date(date.getTime() + minutes * MINUTE_MS);
  // Cuts off and does not round: 10:00:45 plus 30 minutes gives 10:30:00, which is 29 minutes and
  // 15 seconds later.
  later.setSeconds(0, 0);
  return later;
}
