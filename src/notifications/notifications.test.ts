/*
 * Covers the pure helpers behind the notification settings and inbox, along with the history
 * store: the label for the remaining silence, the reading of notices, the filtering of
 * announcements, and the merging and grouping of inbox pages. Only the history keeps state between
 * tests, so it is cleared before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { formatDndRemaining } from './do-not-disturb';
import { useNotifHistory } from './notif-history';
import { parseSystemNotification } from './system-notice';
import { groupByDay, mergePages } from './system-notifications';
import type { SystemNotification } from './system-notifications-api';
import { validateServiceNotices } from './service-notices';

const history = () => useNotifHistory.getState();
const add = (chatId: string, messageId?: number) =>
  history().push({ chatName: 'Чат', body: 'Текст', chatId, messageId });
const inHistory = () => history().entries.map(({ chatId, messageId }) => `${chatId}:${messageId ?? ''}`);

beforeEach(() => history().clear());

test('reading a chat up to a message keeps the later entries', () => {
  add('5', 121);
  add('5', 120);
  add('5');
  add('7', 3);
  // Chat 7 is untouched, and of chat 5 only message 121 stays; the entry without a message id
  // counts as read.
  history().clearChat('5', 120);
  expect(inHistory()).toEqual(['7:3', '5:121']);
  history().clearChat('5');
  history().removeByMessageId('3');
  expect(inHistory()).toEqual([]);
});

test('the history keeps a hundred entries, each with its own id', () => {
  vi.useFakeTimers();
  // This adds 101 entries, so the one for message 0 drops out at the end.
  for (let id = 0; id <= 100; id += 1) add('5', id);
  expect(inHistory()).toHaveLength(100);
  expect(inHistory()[0]).toBe('5:100');
  expect(new Set(history().entries.map(({ id }) => id)).size).toBe(100);
  vi.useRealTimers();
});

// Measured from 12:00, a missing, unreadable or past time means that silence is off. Part of an
// hour counts as a whole one: 20 minutes read as 1 hour and 90 minutes as 2. An end 30 hours away
// is given as a date.
test.each([
  [undefined, 'Выключен'],
  ['скоро', 'Выключен'],
  ['2026-06-10T11:59:00Z', 'Выключен'],
  ['2026-06-10T12:20:00Z', 'ещё 1 ч'],
  ['2026-06-10T13:30:00Z', 'ещё 2 ч'],
  ['2026-06-11T18:00:00Z', 'до 11 июн.'],
])('silence until %s reads "%s"', (until, text) => {
  expect(formatDndRemaining(until, Date.parse('2026-06-10T12:00:00Z'))).toBe(text);
});

test('a notice is read from the first field that is not empty', () => {
  const texts = { title: 'Системное уведомление', body: 'Откройте приложение, чтобы посмотреть детали.' };
  expect(parseSystemNotification({})).toMatchObject(texts);
  // A title of blanks counts as empty, so the next field supplies it.
  expect(parseSystemNotification({ noticeTitle: ' ', title: 'Вход', message: 'С ноутбука' })).toMatchObject({
    title: 'Вход',
    body: 'С ноутбука',
  });
  // An array, a text and null are not records and give no notice, whereas the empty record above
  // still gets the default texts.
  expect([[], 'текст', null].map(parseSystemNotification)).toEqual([null, null, null]);
});

test('only valid announcements are shown, in their order', () => {
  // Builds a valid announcement, so that each case below differs only in the fields it changes.
  const notice = (last: string, change: object = {}) => ({
    id: `00000000-0000-0000-0000-00000000000${last}`,
    revision: 1,
    service: '*',
    title: last,
    text: '',
    dismissible: true,
    position: 1,
    links: [],
    ...change,
  });
  const link = (url: string) => ({ label: 'Подробнее', url });
  const shown = validateServiceNotices([
    notice('1', { position: 2 }),
    notice('2', { links: [link('https://a.example'), link('http://a.example'), link('https://me@a.example')] }),
    notice('3'),
    notice('3', { title: 'повтор' }),
    notice('4', { revision: 0 }),
    notice('5', { service: 'mail' }),
    notice('6', { title: 'ы'.repeat(201) }),
    notice('7', { links: Array.from({ length: 9 }, () => link('https://a.example')) }),
    null,
  ]);
  // Notices 2 and 3 share position 1 and keep their given order, and notice 1 follows with
  // position 2. The repeated id, revision 0, the other service, the title of 201 characters, the
  // nine links and the null each cost the whole entry.
  expect(shown.map(({ title }) => title)).toEqual(['2', '3', '1']);
  // An unacceptable link is dropped without its notice: plain http and an address with a user name
  // go. The remaining address gains a slash because it is normalized.
  expect(shown[0]?.links).toEqual([{ label: 'Подробнее', url: 'https://a.example/' }]);
});

test('inbox entries appear once each, grouped by day', () => {
  const entry = (key: string, at: string): SystemNotification => ({
    key,
    at,
    title: '',
    body: '',
    readAt: null,
    actionUrl: '',
    kind: '',
  });
  // The times carry no zone and are read as local, like the current time below, so the day groups
  // do not depend on where the test runs.
  const [a, b, c, d] = [
    entry('a', '2026-06-10T09:00:00'),
    entry('b', '2026-06-09T23:00:00'),
    entry('c', '2026-03-05T10:00:00'),
    entry('d', ''),
  ];
  // Entry b is on both pages but must appear once. Entry d has no time and lands in the last
  // group.
  const entries = mergePages([{ notifications: [a, b] }, { notifications: [b, c, d] }]);
  const groups = groupByDay(entries, new Date('2026-06-10T12:00:00'));
  expect(groups.map(({ label, entries: ofDay }) => [label, ofDay.length])).toEqual([
    ['Сегодня', 1],
    ['Вчера', 1],
    ['5 марта', 1],
    ['Ранее', 1],
  ]);
});
