/*
 * Checks which date labels count as today and which periods are planned for the banner, using
 * fixed local times so that the result does not depend on the day of the run.
 */
import { expect, test } from 'vitest';
import { pickTodaysBirthdays, planBirthdays } from './birthdays';

/**
 * The flags are the same for every friend, so the outcome rests on userId and dateLabel alone.
 */
const birthday = (userId: number, dateLabel: string) => ({
  userId,
  dateLabel,
  name: 'Анна',
  avatar: null,
  birthDate: '',
  daysUntil: 0,
  isToday: true,
});

test('only dates without a year count, and every friend is listed once', () => {
  const labels = ['05.03', '5.3', '05.03.1990', '06.03', '05.04', 'завтра'];
  const birthdays = [...labels.map((label, index) => birthday(index, label)), birthday(0, '05.03')];
  // Months count from 0, so 2 is March.
  const today = pickTodaysBirthdays(birthdays, new Date(2026, 2, 5, 23, 59));
  expect(today.map(({ userId }) => userId)).toEqual([0, 1]);
});

test('the next page knows on which days there will be a birthday', () => {
  const now = new Date(2026, 11, 31, 12);
  const at = (...day: [number, number, number, number?]) => new Date(...day).getTime();
  const birthdays = [birthday(1, '31.12'), birthday(2, '02.01'), birthday(3, '30.12')];
  // Today's period starts when the hiding ends, at 13:00. The birthday of 30 December lies beyond
  // the 30 planned days.
  expect(planBirthdays(birthdays, now, at(2026, 11, 31, 13))).toEqual([
    [at(2026, 11, 31, 13), at(2027, 0, 1)],
    [at(2027, 0, 2), at(2027, 0, 3)],
  ]);
});
