/** The days of the calendar, with their reminders and birthdays. All dates are local. */

import type { FriendBirthday } from '../../contacts/friends/friends-api';
import type { Chat } from '../../core/records/chat';
import { userTimeLabel } from '../../core/stores/user-clock';
import { DATE_PICKER_MONTHS, padDatePart } from '../../ui/controls/picker-dates';
import { DAY_AND_TIME } from '../editor/note-times';
import type { Note } from '../saving/note-records';

export interface DayCell {
  day: number;
  /** Whether the day belongs to the shown month. */
  thisMonth: boolean;
  date: Date;
}

/** A chosen day; months count from 0. */
export interface CalendarDay {
  year: number;
  month: number;
  day: number;
}

const CELLS = 42;
const DAY_MS = 86_400_000;

/** Six weeks of days, starting on a Monday. The first week contains the first day of the month. */
export function buildMonthCells(year: number, month: number): DayCell[] {
  const before = (new Date(year, month, 1).getDay() + 6) % 7;
  return Array.from({ length: CELLS }, (_, index) => {
    const date = new Date(year, month, index - before + 1);
    return { day: date.getDate(), thisMonth: date.getMonth() === month, date };
  });
}

export const dayOf = (date: Date): CalendarDay => ({
  year: date.getFullYear(),
  month: date.getMonth(),
  day: date.getDate(),
});

/** The key of a day. Reminders are grouped by it. */
export const dateKey = (date: Date): string => `${date.getFullYear()}-${monthDayKey(date)}`;

/** The key of a day without its year, for birthdays. */
export const monthDayKey = (date: Date): string => `${padDatePart(date.getMonth() + 1)}-${padDatePart(date.getDate())}`;

export const shortMonth = (month: number): string => (DATE_PICKER_MONTHS[month] ?? '').slice(0, 3).toLowerCase();

/** The notes with a reminder, grouped by day. */
export const groupReminders = (notes: readonly Note[]): Map<string, Note[]> =>
  groupBy(notes, ({ reminder }) => (reminder ? dateKey(new Date(reminder.at)) : null));

/** The notes with upcoming reminders, the next one first. */
export const upcomingNotes = (notes: readonly Note[], now: number): Note[] =>
  notes.filter(({ reminder }) => reminder && !reminder.fired && timeOf(reminder) > now).sort(byReminder);

const timeOf = (reminder: Note['reminder']): number => Date.parse(reminder?.at ?? '');
const byReminder = (one: Note, other: Note): number => timeOf(one.reminder) - timeOf(other.reminder);

export function upcomingTimeLabel(at: string, now: Date): string {
  const date = new Date(at);
  const tomorrow = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1);
  const names: Record<string, string> = { [dateKey(now)]: 'Сегодня', [dateKey(tomorrow)]: 'Завтра' };
  const day = names[dateKey(date)];
  return day ? `${day}, ${userTimeLabel(date)}` : DAY_AND_TIME.format(date);
}

/** The birthdays of friends, and of people in the user's private chats. Each person is listed once. */
export function mergeBirthdays(
  friends: readonly FriendBirthday[],
  chats: readonly Chat[],
  now: Date,
): FriendBirthday[] {
  const people = new Map(friends.map((friend) => [String(friend.userId), friend]));
  for (const chat of chats) {
    if ((chat.kind !== 'dm' && chat.kind !== 'secret') || !chat.peerId || people.has(chat.peerId)) continue;
    const birthday = birthdayFromChat(chat, now);
    if (birthday) people.set(chat.peerId, birthday);
  }
  return [...people.values()];
}

function birthdayFromChat({ peerId = '', name, avatar, birthDate = '' }: Chat, now: Date): FriendBirthday | null {
  const born = parseBirthDate(birthDate);
  if (!born) return null;
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate());
  const inYear = (year: number) => new Date(year, born.month - 1, born.day);
  const thisYear = inYear(now.getFullYear());
  const next = thisYear < today ? inYear(now.getFullYear() + 1) : thisYear;
  const daysUntil = Math.round((next.getTime() - today.getTime()) / DAY_MS);
  return {
    userId: peerId,
    name,
    avatar: avatar ?? null,
    birthDate,
    daysUntil,
    isToday: daysUntil === 0,
    dateLabel: `${padDatePart(born.day)}.${padDatePart(born.month)}`,
  };
}

/** Reads the day and month of "24.12", "24.12.1990" or "1990-12-24…". Returns null for an impossible date. */
export function parseBirthDate(text: string): { day: number; month: number } | null {
  const [, day, month] = /^(\d{1,2})\.(\d{1,2})(?:\.\d{2,4})?$/.exec(text.trim()) ?? [];
  const [, isoMonth, isoDay] = /^\d{4}-(\d{1,2})-(\d{1,2})/.exec(text.trim()) ?? [];
  const born = { day: Number(day ?? isoDay), month: Number(month ?? isoMonth) };
  // 2000 was a leap year, so 29 February is accepted.
  const isDate = born.day > 0 && new Date(2000, born.month - 1, born.day).getMonth() === born.month - 1;
  return isDate ? born : null;
}

export const groupBirthdays = (birthdays: readonly FriendBirthday[]): Map<string, FriendBirthday[]> =>
  groupBy(birthdays, ({ dateLabel }) => {
    const [day, month] = String(dateLabel).split('.');
    return day && month ? `${month.padStart(2, '0')}-${day.padStart(2, '0')}` : null;
  });

function groupBy<Entry>(entries: readonly Entry[], keyOf: (entry: Entry) => string | null): Map<string, Entry[]> {
  const groups = new Map<string, Entry[]>();
  for (const entry of entries) {
    const key = keyOf(entry);
    if (key === null) continue;
    const group = groups.get(key);
    if (group) group.push(entry);
    else groups.set(key, [entry]);
  }
  return groups;
}
