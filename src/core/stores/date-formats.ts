import { isTwelveHourClock } from './user-clock';

const MINUTE_MS = 60_000;

/**
 * A Russian format for local dates. `Intl.DateTimeFormat` keeps the time zone in which it was made, so after a flight it
 * would write the days and hours of the former place. Making a new one for each date is 30 times slower.
 */
export function localFormat(options: Intl.DateTimeFormatOptions): { format: (date: Date | number) => string } {
  const plain = new Intl.DateTimeFormat('ru-RU', { ...options, timeZone: 'UTC' });
  return { format: (date) => plain.format(Number(date) - new Date(date).getTimezoneOffset() * MINUTE_MS) };
}

/** Like `localFormat`, for dates with a time of day. */
export function momentFormat(options: Intl.DateTimeFormatOptions): ReturnType<typeof localFormat> {
  const plain = localFormat(options);
  const twelveHour = localFormat({ ...options, hour12: true });
  // The language's own format is "09:05 PM".
  const withoutZero = (text: string) => text.replace(/(^|\s)0(?=\d:)/, '$1');
  return { format: (date) => (isTwelveHourClock() ? withoutZero(twelveHour.format(date)) : plain.format(date)) };
}
