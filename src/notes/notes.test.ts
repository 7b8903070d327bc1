/*
 * Checks the helpers behind notes and calendar: text to HTML and back, the wording of times, the
 * month grid and birthdays. Mostly these are tables of input and expected output. Where the
 * current moment matters it is passed in, built from local date parts with months counted from 0,
 * so the results do not depend on the day of the run.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../core/records/chat';
import {
  buildMonthCells,
  groupBirthdays,
  mergeBirthdays,
  parseBirthDate,
  upcomingTimeLabel,
} from './calendar/calendar-days';
import { noteBodyOfText, noteHtmlToText, noteTextToHtml } from './saving/note-text';
import { formatNoteTime, formatReminderTime } from './editor/note-times';
import { mergeBodies } from './saving/merge-bodies';

test.each([
  ['<p>Купить</p><p>хлеб</p>', 'Купить хлеб'],
  ['раз<BR />два<br>три', 'раз два три'],
  ['&amp;lt; и&nbsp;&gt;', '< и >'],
  ['<ul><li><p>a &lt;b&gt;</p></li></ul>', 'a <b>'],
  ['1 < 2 и 3 > 2', '1 < 2 и 3 > 2'],
])('the text of %s is %s', (html, text) => expect(noteHtmlToText(html)).toBe(text));

// A blank line parts paragraphs, while a single break stays within one. A sign that opens no tag
// is escaped, and text that is HTML already passes unchanged.
test.each([
  ['раз\n\nдва\nтри', '<p>раз</p><p>два<br>три</p>'],
  ['2 <3 & 4', '<p>2 &lt;3 &amp; 4</p>'],
  ['<b>жирно</b>', '<b>жирно</b>'],
  ['', ''],
])('the editor gets %j as %s', (text, html) => expect(noteTextToHtml(text)).toBe(html));

test('text that looks like HTML stays text in the editor and in the list', () => {
  const text = 'тег <img src=x onerror=alert(1)> & ещё';
  const body = noteBodyOfText(text);
  expect(noteTextToHtml(body)).not.toContain('<img');
  expect(noteHtmlToText(body)).toBe(text);
  expect(noteBodyOfText('просто\nтекст')).toBe('просто\nтекст');
});

test.each([
  ['an unfinished line break', `<br${' '.repeat(100_000)}`],
  ['unfinished tags', '<p'.repeat(50_000)],
  ['unfinished tags behind a line break', `${'<p'.repeat(80_000)}<br>`],
  ['tags without an end', '<p>'.repeat(30_000)],
  ['lonely signs', '<'.repeat(100_000)],
])("somebody else's note cannot block the page: %s", (_, body) => {
  // Counts only this process's own time, because the machine may be busy.
  const start = process.cpuUsage();
  noteHtmlToText(body);
  mergeBodies(body, `${body}<p>а</p>`, `<p>б</p>${body}`);
  // The unit is microseconds: two seconds for both calls together. A scan that started over at
  // each of 100,000 signs would need about five billion steps.
  expect(process.cpuUsage(start).user).toBeLessThan(2_000_000);
});

test('times are written in words', () => {
  const now = new Date(2026, 5, 10, 14, 0).getTime();
  const ago = (minutes: number) => formatNoteTime(new Date(now - minutes * 60_000).toISOString(), now);
  expect([-5, 0.9, 59, 61, 3 * 1440, 13 * 1440].map(ago)).toEqual([
    'только что',
    'только что',
    '59 мин назад',
    '12:59',
    'вс, 7 июн.',
    '28 мая 2026 г.',
  ]);
  // A part of a minute counts upwards here, so 1.5 gives 2; anything already past is overdue.
  const to = (minutes: number) => formatReminderTime(new Date(now + minutes * 60_000).toISOString(), now);
  expect([-1, 1.5, 90, 5 * 1440].map(to)).toEqual(['Просрочено', 'через 2 мин', '15:30', '15 июн., 14:00']);
  const coming = (hours: number) => upcomingTimeLabel(new Date(now + hours * 3_600_000).toISOString(), new Date(now));
  // Tomorrow goes by the calendar day: 14:00 plus 11 hours is 01:00 of the next day, though less
  // than 24 hours away.
  expect([1, 11, 40].map(coming)).toEqual(['Сегодня, 15:00', 'Завтра, 01:00', '12 июн., 06:00']);
});

test.each([
  // A month that starts on a Monday, and one that starts on a Sunday.
  [2026, 5, 1, 12],
  [2026, 10, 26, 6],
])('month %d-%d shows six weeks from day %d on', (year, month, first, last) => {
  // In June 2026, 30 days and 12 of July make 42. November begins in the last column, so six days
  // of October come first, then its own 30 and six of December.
  const cells = buildMonthCells(year, month);
  expect([cells.length, cells[0]?.day, cells.at(-1)?.day]).toEqual([42, first, last]);
});

test.each([
  ['24.12.1990', { day: 24, month: 12 }],
  ['4.2', { day: 4, month: 2 }],
  ['1990-12-24T00:00:00Z', { day: 24, month: 12 }],
  ['29.02', { day: 29, month: 2 }],
  ['31.02.1990', null],
  ['12/24/1990', null],
])('the birth date %s', (text, born) => expect(parseBirthDate(text)).toEqual(born));

test('each person has one birthday, and the list of friends wins over the chats', () => {
  const friend = {
    userId: 7,
    name: 'Даша',
    avatar: null,
    birthDate: '',
    daysUntil: 1,
    isToday: false,
    dateLabel: '12.06',
  };
  const chats = [
    { kind: 'dm', peerId: '7', name: 'Дарья', birthDate: '01.01.1990' },
    { kind: 'dm', peerId: '8', name: 'Игорь', birthDate: '1988-06-12' },
    { kind: 'group', peerId: '9', name: 'Группа', birthDate: '12.06' },
  ] as Chat[];
  // The friend's number 7 and the chat's text "7" are one person. The friend's `birthDate` is
  // empty, so the day comes from `dateLabel`. The group is left out although it has a date.
  const days = groupBirthdays(mergeBirthdays([friend], chats, new Date(2026, 5, 10)));
  expect([...days].map(([day, people]) => [day, people.map(({ name }) => name)])).toEqual([
    ['06-12', ['Даша', 'Игорь']],
  ]);
});
