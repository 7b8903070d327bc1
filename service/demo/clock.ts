const DAY_MIN = 24 * 60;
/** The earliest message of "today" stands this long before the start. */
const TODAY_SPAN_MIN = 8 * 60;

/** Times counted back from the start, so that the chat list always shows today, yesterday and weekdays. */
export class Clock {
  constructor(readonly start = new Date()) {}

  /** Up to eight hours ago; shortly after midnight closer together, so that it stays today. */
  today(minutesAgo: number): string {
    const { start } = this;
    const passed = Math.min(DAY_MIN, start.getHours() * 60 + start.getMinutes());
    const pace = Math.min(1, (passed * 0.95) / TODAY_SPAN_MIN);
    return new Date(start.getTime() - minutesAgo * pace * 60_000).toISOString();
  }

  /** A time of day some days ago: `day(1, '19:40')` is yesterday evening. */
  day(daysAgo: number, time: string): string {
    const [hours = 0, minutes = 0] = time.split(':').map(Number);
    const { start } = this;
    return new Date(start.getFullYear(), start.getMonth(), start.getDate() - daysAgo, hours, minutes).toISOString();
  }

  /** A day to come, as people write it: "14 июня". */
  dateIn(days: number): string {
    return new Date(this.day(-days, '12:00')).toLocaleDateString('ru-RU', { day: 'numeric', month: 'long' });
  }
}
