/** Whose birthday it is, and until when the user wants to hear nothing of it. */

import { readLocalValue, storeLocalValue } from '../../platform/local-storage';
import type { FriendBirthday } from './friends-api';

const HIDING_MS = 3_600_000;

/** The friends whose birthday falls on this day; each of them once. */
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

const keyOf = (userId: string) => `chat:birthdays:hidden-until:${userId}`;

/** Until when this user has put the birthdays aside; 0 when they have not. */
export function readHiddenUntil(userId: string, now: number): number {
  const until = Number(readLocalValue(keyOf(userId)));
  return Number.isFinite(until) && until > now ? until : 0;
}

/** Puts the birthdays aside for an hour, over reloads where the browser keeps that. */
export function hideBirthdays(userId: string, now: number): number {
  const until = now + HIDING_MS;
  storeLocalValue(keyOf(userId), String(until));
  return until;
}

/** From now to the first moment of the next day here. */
export function msUntilMidnight(now: Date): number {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime() - now.getTime();
}
