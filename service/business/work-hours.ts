import { isRecord, readText } from '../http/read.ts';

/** Starts with Sunday, like `Date.getDay()`. */
const DAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;

/** Times such as "09:00" in the time zone of this service. */
interface DayHours {
  open: boolean;
  start: string;
  end: string;
}

/** Without any day, the business has no working hours. */
export type WorkHours = Partial<Record<(typeof DAYS)[number], DayHours>>;

export function readWorkHours(value: unknown): WorkHours {
  const given = isRecord(value) ? value : {};
  const days = DAYS.flatMap((day) => {
    const hours = given[day];
    if (!isRecord(hours)) return [];
    return [[day, { open: hours.open === true, start: readClock(hours.start), end: readClock(hours.end) }]];
  });
  return Object.fromEntries(days) as WorkHours;
}

const readClock = (value: unknown): string => /^\d\d:\d\d$/.exec(readText(value, 5))?.[0] ?? '00:00';

const DAY_MS = 24 * 3600_000;

/** The time when the business closed. Null while it is open. Without working hours, it is always closed, anew each day. */
export function closedSince(hours: WorkHours, now: Date): Date | null {
  if (Object.keys(hours).length === 0) return dayBefore(now);
  let since = new Date(0);
  // Yesterday's hours may end after midnight, and a business may open only once a week.
  for (let daysAgo = 7; daysAgo >= 0; daysAgo -= 1) {
    const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo);
    const given = hours[DAYS[day.getDay()] ?? 'sun'];
    if (!given?.open) continue;
    const start = at(day, given.start);
    const end = at(day, given.end);
    if (end <= start) end.setDate(end.getDate() + 1);
    if (start <= now && now < end) return null;
    if (end <= now) since = end;
  }
  return since;
}

export const dayBefore = (time: Date): Date => new Date(time.getTime() - DAY_MS);

function at(day: Date, time: string): Date {
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hour, minute);
}
