/*
 * Builds notes as this device holds them, with the fields last known at the service and an earlier
 * attempt to send, and merges them with the copy the service has now. Checks then look at the
 * joined text, the winner among single-valued fields, and whether something is left to send. The
 * cases about time also set the shared service clock, so the one that shifts it has to set it
 * back.
 */
import { expect, test } from 'vitest';
import { hearServiceTime } from '../../core/api/service-clock';
import { joinLastWords } from './last-words';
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

/**
 * A slash separates paragraphs, so 'хлеб/соль' becomes two p elements with no gap between them.
 */
const toHtml = (paragraphs: string) =>
  paragraphs
    .split('/')
    .map((text) => `<p>${text}</p>`)
    .join('');

// Columns after the name: text last known at the service, text of an earlier attempt or null, text
// here, text there now, expected text. In 'deleted here since' the service already holds the sent
// 'хлеб/молоко', so that is the base. Measured from the older 'хлеб', the missing 'молоко' would
// look like an addition from elsewhere and come back.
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
  // Only bodies differ in these rows, so a result equal to the service's text leaves nothing to
  // send, and the note must stop being dirty.
  expect(merged.dirty).toBe(result !== service);
});

// With 'Б', the service differs from the saved 'А', so the attempt counts as arrived. With 'А', it
// does not, and 'Б' is still to be sent. 'В' also counts as arrived: somebody chose it after 'Б',
// so it stands.
test.each([
  ['has arrived', 'Б', {}],
  ['was lost', 'А', { title: 'Б' }],
  ['has arrived, and others have changed it since', 'В', {}],
])('a title whose answer was lost: %s', (_, title, unsent) => {
  const note = changed({ title: 'А' }, { title: 'Б' }, { title: 'Б' });
  expect(unsentFields(withChangesOfOthers(note, stored({ title })))).toEqual(unsent);
});

test.each([
  ['nobody else was there', { title: 'А', body: 'хлеб' }, { title: 'Б', body: '<p>хлеб и чай</p>' }],
  ['others have written too', { title: 'В', body: '<p>хлеб</p><p>соль</p>' }, { body: '<p>хлеб и чай</p><p>соль</p>' }],
  ['they have arrived already', { title: 'Б', body: '<p>хлеб и чай</p>' }, {}],
])('the last words of a closing page, when %s', (_, current, changes) => {
  const own = { title: 'Б', body: '<p>хлеб и чай</p>' };
  // The result holds just the fields to send. In the second row the title is missing because 'В'
  // from elsewhere stands, while the bodies are joined.
  expect(joinLastWords({ serverId: '5', own, saved: { title: 'А', body: 'хлеб' }, sent: {} }, current)).toEqual(
    changes,
  );
});

const HOUR = 3_600_000;

// The first number tells how many hours after the change elsewhere the title was changed here, the
// second how far this device's clock is ahead of the service's.
test.each([
  ['earlier', -1, 0, 'там'],
  ['later', 1, 0, 'здесь'],
  ['earlier, by a clock that is fast', -1, 5, 'там'],
  ['later, by a clock that is slow', 1, -5, 'здесь'],
])('a title that was changed elsewhere too, and here %s', (_, hoursLater, hoursFast, title) => {
  // Three hours back leaves the change here two or four hours old, well past the wait below which
  // an own change wins regardless of time.
  const [now, changedThere] = [Date.now(), Date.now() - 3 * HOUR];
  const byService = (time: number) => new Date(time - hoursFast * HOUR);
  hearServiceTime(byService(now).toUTCString());
  const note = {
    ...changed({ title: 'А' }, { title: 'здесь' }),
    changedAt: { title: changedThere + hoursLater * HOUR },
  };
  // With a clock 5 hours fast, a change 3 hours ago is stamped 8 hours ago. Compared directly, the
  // change here, 4 hours ago, would wrongly seem later.
  const current = { ...stored({ title: 'там' }), updatedAt: byService(changedThere).toISOString() };
  expect(withChangesOfOthers(note, current)).toMatchObject({ title, dirty: title === 'здесь' });
  // Later tests share the clock difference, so it goes back to none.
  hearServiceTime(new Date().toUTCString());
});

test('a title that was just changed here replaces one whose save has taken longer', () => {
  const note = { ...changed({ title: 'А' }, { title: 'здесь' }), changedAt: { title: Date.now() - 1000 } };
  // The service's time is newer by a second, but 1000 ms is under the 3000 ms that count as
  // waiting, so times are not compared.
  const current = { ...stored({ title: 'там' }), updatedAt: new Date().toISOString() };
  expect(withChangesOfOthers(note, current)).toMatchObject({ title: 'здесь', dirty: true });
});

test.each([
  ['at this moment', 0, 'там', 'здесь'],
  ['hours ago', HOUR, 'там', 'там'],
  ['hours ago, and nowhere else', HOUR, 'раньше', 'здесь'],
])('a reminder that was set here %s', (_, age, there, label) => {
  // All reminders share one time, so the label alone tells whether the service's reminder is one
  // this device had set.
  const reminderOf = (name: string) => ({ id: name, noteId: '5', label: name, at: '2099-01-01', fired: false });
  const own = { reminder: reminderOf('здесь'), reminderDirty: true, earlierReminders: [reminderOf('раньше')] };
  const note = { ...stored({}), ...own, changedAt: { reminder: Date.now() - age } };
  const merged = withChangesOfOthers(note, { ...stored({}), reminder: reminderOf(there) });
  expect(merged).toMatchObject({ reminder: { label }, reminderDirty: label === 'здесь' });
});

test('an answer that comes after a newer page changes nothing', () => {
  const [bread, salt, milk] = ['<p>хлеб</p>', '<p>соль</p>', '<p>молоко</p>'];
  const sent = changed({ body: bread }, { body: bread + milk }, { body: bread + milk });
  // The page was made before the text has arrived.
  const merged = withChangesOfOthers(sent, stored({ body: bread + salt }));
  // The merge has replaced `saved` with the newer page, so it no longer equals that of `sent`, and
  // the answer must not overwrite it.
  expect(afterSending(merged, sent, unsentFields(sent))).toMatchObject({ body: bread + salt + milk, dirty: true });
  const next = withChangesOfOthers(merged, stored({ body: bread + milk }));
  // Two pieces mean that the milk occurs once: the attempt is recognised in the page and not added
  // again.
  expect(next.body.split(milk)).toHaveLength(2);
});
