const DAY_MS = 86_400_000;
const WEEKDAYS = ['вс', 'пн', 'вт', 'ср', 'чт', 'пт', 'сб'];

/** The time of a chat's last message: the time today, then "вчера", then a weekday, then the date. */
export function chatListTimeLabel(time: unknown, now = new Date()): string {
  const date = readDate(time);
  if (!date) return '';
  const days = Math.round((startOfDay(now) - startOfDay(date)) / DAY_MS);
  if (days === 0) return clockTime(date);
  if (days === 1) return 'вчера';
  if (days > 1 && days < 7) return WEEKDAYS[date.getDay()] ?? '';
  return `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}`;
}

/** The local time as "09:05". Empty if the value is no time. */
export function clockTimeLabel(time: unknown): string {
  const date = readDate(time);
  return date ? clockTime(date) : '';
}

/** A time label in the user's format: "21:05", or "9:05 PM" with the twelve-hour clock. Other labels stay unchanged. */
export function formatTimeDisplay(label: string, isTwelveHour: boolean): string {
  const [, hours, minutes] = (isTwelveHour && /^(\d{1,2}):(\d{2})$/.exec(label)) || [];
  if (!hours || !minutes) return label;
  const hour = Number(hours);
  return `${hour % 12 || 12}:${minutes} ${hour < 12 ? 'AM' : 'PM'}`;
}

/** The local midnight at which this day ends. */
export const nextMidnight = (now: Date): number =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime();

/** The duration of sound or video as "4:05". There are no hours: an hour is "60:00". */
export function formatMediaDuration(seconds: number | undefined): string {
  const whole = seconds && Number.isFinite(seconds) && seconds > 0 ? Math.floor(seconds) : 0;
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`;
}

function readDate(time: unknown): Date | null {
  const isTime = time instanceof Date || typeof time === 'number' || (typeof time === 'string' && time !== '');
  const date = isTime ? new Date(time) : null;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

const startOfDay = (date: Date): number => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();
const clockTime = (date: Date): string => `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
const twoDigits = (value: number): string => String(value).padStart(2, '0');
