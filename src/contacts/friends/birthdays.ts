/** Today's birthdays, and how long the user has hidden them. */

import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import type { Period } from '../../ui/layers/banner-plan';
import type { FriendBirthday } from './friends-api';

const HIDING_MS = 3_600_000;
const PLANNED_DAYS = 30;

/** The friends whose birthday is on this day, each listed once. */
export function pickTodaysBirthdays(birthdays: readonly FriendBirthday[], now: Date): FriendBirthday[] {
  const people = new Set<unknown>();
  return birthdays.filter(({ userId, dateLabel }) => {
    const [, day, month] = /^(\d{1,2})\.(\d{1,2})$/.exec(dateLabel) ?? [];
    const isToday = Number(day) === now.getDate() && Number(month) === now.getMonth() + 1;
    if (!isToday || people.has(userId)) return false;
    people.add(userId);
    return true;
  });
}

/** When the banner will be shown in the next weeks. */
export function planBirthdays(birthdays: readonly FriendBirthday[], now: Date, hiddenUntil: number): Period[] {
  const startOf = (day: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + day);
  return Array.from({ length: PLANNED_DAYS }, (_, day) => startOf(day)).flatMap((start, day) =>
    pickTodaysBirthdays(birthdays, start).length > 0
      ? [[Math.max(start.getTime(), hiddenUntil), startOf(day + 1).getTime()]]
      : [],
  );
}

const keyOf = (userId: string) => `chat:birthdays:hidden-until:${userId}`;

/**
 * The time until which the user has hidden the birthdays; 0 when they are not hidden. A time too far ahead comes from a
 * clock that was wrong.
 */
export function readHiddenUntil(userId: string, now: number): number {
  const until = Number(readLocalValue(keyOf(userId)));
  return until > now && until < now + 2 * HIDING_MS ? until : 0;
}

/** Hides the birthdays for an hour. They stay hidden after a reload if the browser can store the time. */
export function hideBirthdays(userId: string, now: number): number {
  const until = now + HIDING_MS;
  storeLocalValue(keyOf(userId), String(until));
  return until;
}
