/*
 * Covers the two readers that turn loosely shaped input into notices: one for a single notice with
 * alternative field names, one for the list of announcements.
 */
import { expect, test } from 'vitest';
import { validateServiceNotices } from './service-notices';
import { parseSystemNotification } from './system-notice';

test('a notice is read from the first field that is not empty', () => {
  const texts = { title: 'Системное уведомление', body: 'Откройте приложение, чтобы посмотреть детали.' };
  expect(parseSystemNotification({})).toMatchObject(texts);
  // The blank noticeTitle is trimmed to nothing, so the next name, title, supplies the text.
  expect(parseSystemNotification({ noticeTitle: ' ', title: 'Вход', message: 'С ноутбука' })).toMatchObject({
    title: 'Вход',
    body: 'С ноутбука',
  });
  expect([[], 'текст', null].map(parseSystemNotification)).toEqual([null, null, null]);
});

test('only valid announcements are shown, in their order', () => {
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
  // Notices 2 and 3 share position 1 and keep their order, and notice 1 follows with position 2.
  // The second 3 repeats an id. Notices 4 to 7 each break one rule: revision, service, title
  // length or number of links.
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
  expect(shown.map(({ title }) => title)).toEqual(['2', '3', '1']);
  // The http link and the link with a user name are dropped, while their notice stays. Parsing
  // adds the final slash.
  expect(shown[0]?.links).toEqual([{ label: 'Подробнее', url: 'https://a.example/' }]);
});
