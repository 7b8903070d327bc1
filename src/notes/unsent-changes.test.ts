/*
 * Merges a note changed on this device with the copy the service has now, and compares the
 * resulting text, title and unsent fields with the expected ones. The last test also lets the
 * answer to a save come after a page has been merged, which is the order in which a change could
 * be lost or doubled.
 */
import { expect, test } from 'vitest';
import { EMPTY_FIELDS, type Note, type NoteFields, readServerNote } from './note-records';
import { afterSending, unsentFields, withChangesOfOthers } from './unsent-changes';

/** A note of the service. */
const stored = (fields: Partial<NoteFields>) => readServerNote({ id: '5', ...EMPTY_FIELDS, ...fields }) as Note;

/** A note that has the fields `now` on this device, and had the fields `saved` on the service. */
const changed = (saved: Partial<NoteFields>, now: Partial<NoteFields>, sent?: Partial<NoteFields>): Note => ({
  ...stored({ ...saved, ...now }),
  dirty: true,
  saved: { ...EMPTY_FIELDS, ...saved },
  sent,
});

const toHtml = (paragraphs: string) =>
  paragraphs
    .split('/')
    .map((text) => `<p>${text}</p>`)
    .join('');

// Columns after the name: text last known at the service, text of an earlier attempt or null, text
// here, text there now, expected text. Where both sides replace the same word, both words stay,
// the service's first.
test.each([
  ['a save has failed', 'хлеб', 'хлеб/молоко', 'хлеб/молоко', 'хлеб/соль', 'хлеб/соль/молоко'],
  [
    'an answer was lost, and others went on',
    'хлеб',
    'хлеб/молоко',
    'хлеб/молоко',
    'хлеб/молоко/соль',
    'хлеб/молоко/соль',
  ],
  ['the same, and deleted here since', 'хлеб', 'хлеб/молоко', 'хлеб', 'хлеб/молоко/соль', 'хлеб/соль'],
  [
    'two places',
    'хлеб/сыр/чай',
    null,
    'белый хлеб/сыр/чай/молоко',
    'хлеб/сыр и соль/чай',
    'белый хлеб/сыр и соль/чай/молоко',
  ],
  ['the same word', 'хлеб', null, 'батон', 'булка', 'булка батон'],
  ['deleted here, continued there', 'хлеб/чай', null, 'чай', 'хлеб белый/чай', 'хлеб белый/чай'],
])('texts of two devices: %s', (_, before, sent, now, service, result) => {
  const attempt = sent === null ? undefined : { body: toHtml(sent) };
  const note = changed({ body: toHtml(before) }, { body: toHtml(now) }, attempt);
  const merged = withChangesOfOthers(note, stored({ body: toHtml(service) }));
  expect(merged.body).toBe(toHtml(result));
  expect(merged.dirty).toBe(result !== service);
});

test.each([
  ['has arrived', 'Б', {}],
  ['was lost', 'А', { title: 'Б' }],
  ['has arrived, and others have changed it since', 'В', {}],
])('a title whose answer was lost: %s', (_, title, unsent) => {
  const note = changed({ title: 'А' }, { title: 'Б' }, { title: 'Б' });
  expect(unsentFields(withChangesOfOthers(note, stored({ title })))).toEqual(unsent);
});

test('an answer that comes after a newer page changes nothing', () => {
  const [bread, salt, milk] = ['<p>хлеб</p>', '<p>соль</p>', '<p>молоко</p>'];
  const sent = changed({ body: bread }, { body: bread + milk }, { body: bread + milk });
  // The page was made before the text has arrived.
  const merged = withChangesOfOthers(sent, stored({ body: bread + salt }));
  // The answer makes bread and milk the saved text. The merged note has salt too, so it still
  // differs and stays dirty.
  expect(afterSending(merged, sent, unsentFields(sent))).toMatchObject({ body: bread + salt + milk, dirty: true });
  const next = withChangesOfOthers(merged, stored({ body: bread + milk }));
  // Splitting at the milk gives two pieces only if it occurs exactly once.
  expect(next.body.split(milk)).toHaveLength(2);
});
