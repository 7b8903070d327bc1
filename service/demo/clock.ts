const DAY_MIN = 24 * 60;
/** The first message of "today" was written this long before the start. */
const TODAY_SPAN_MIN = 8 * 60;

/** Times relative to the start, so that the chat list always shows today, yesterday and weekdays. */
export class Clock {
  constructor(readonly start = new Date()) {}

  /** A time up to eight hours ago. Shortly after midnight, the times are closer together to stay on the same day. */
  today(minutesAgo: number): string {
    const { start } = this;
    const passed = Math.min(DAY_MIN, start.getHours() * 60 + start.getMinutes());
    const pace = Math.min(1, (passed * 0.95) / TODAY_SPAN_MIN);
    return new Date(start.getTime() - minutesAgo * pace * 60_000).toISOString();
  }

  /** A time of day some days ago. `day(1, '19:40')` is yesterday evening. */
  day(daysAgo: number, time: string): string {
    const [hours = 0, minutes = 0] = time.split(':').map(Number);
    const { start } = this;
    return new Date(start.getFullYear(), start.getMonth(), start.getDate() - daysAgo, hours, minutes).toISOString();
  }

  /** A future day as text: "14 июня". */
  dateIn(days: number): string {
    return new Date(this.day(-days, '12:00')).toLocaleDateString('ru-RU', { day: 'numeric', month: 'long' });
  }
}
