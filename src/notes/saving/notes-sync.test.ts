/*
 * Runs the real notes store and its synchronisation against a mocked service client and a
 * localStorage kept in a Map, and checks both the requests and the resulting notes. Each request
 * is looked up as "METHOD path" in answers at the moment it is made, and is logged in asked.
 * Calling openPage imports fresh modules over the same storage, which plays a reload; if a test
 * keeps the earlier store or sync module, the two act as two open pages. The set-up before each
 * test has to install storage, the answers and the user before it opens the page, because the
 * store reads them on import.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { notesApiRequest } from '../../core/api/service-client';
import { useAuthStore } from '../../core/stores/auth-store';
import type { Note } from './note-records';

// The mock outlives vi.resetModules, which clears loaded modules but not mocks. Every page opened
// in a test therefore talks to this one function and the same answers.
vi.mock('../../core/api/service-client', () => ({ notesApiRequest: vi.fn() }));
const request = vi.mocked(notesApiRequest);

/**
 * Both times are fixed, so a note looks unchanged since then unless a test passes its own
 * updatedAt. The given fields are spread last and win over the defaults.
 */
const stored = (id: string, fields: object = {}) => ({
  id,
  title: `заметка ${id}`,
  body: '',
  color: 'default',
  pinned: false,
  reminder: null,
  createdAt: '2026-06-01T10:00:00.000Z',
  updatedAt: '2026-06-01T10:00:00.000Z',
  ...fields,
});
/**
 * An error with a status stands for a service that has answered with a refusal. Where the tests
 * throw a plain Error without a status, the answer was lost and the service may have accepted the
 * change.
 */
const refusal = (status: number) => Object.assign(new Error(`HTTP ${status}`), { status });

/** The answers of the service. A function can delay or refuse. */
let answers: Record<string, unknown>;
/**
 * Requests in the order in which they were made. A body is appended as JSON, so an entry reads
 * like: PATCH /notes/7 {"pinned":true}.
 */
let asked: string[];
let storage: Map<string, string>;
let store: (typeof import('./notes-store'))['useNotesStore'];
let sync: typeof import('./notes-sync');

/** Opens the page again with the stored data. */
async function openPage(): Promise<void> {
  // Gives the next imports new module state, such as the notes store and the stored text it has
  // last seen. Objects from the earlier import go on working with their own state, and the two
  // share nothing but storage, the mocked client and the globals.
  vi.resetModules();
  const auth = await import('../../core/stores/auth-store');
  // The fresh auth store does not know the user who was set on the statically imported one. The
  // state is copied before the notes store is imported, because that module looks for the
  // signed-in user while it loads.
  auth.useAuthStore.setState(useAuthStore.getState());
  ({ useNotesStore: store } = await import('./notes-store'));
  sync = await import('./notes-sync');
}

beforeEach(async () => {
  storage = new Map();
  vi.stubGlobal('localStorage', {
    // A missing key has to give null, as in a browser, because the notes storage compares the text
    // it reads with a seen text that starts as null.
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => void storage.set(key, value),
    removeItem: (key: string) => void storage.delete(key),
  });
  vi.stubGlobal('navigator', { onLine: true });
  asked = [];
  // The service's ids are numbers here, while the notes hold them as text: id 7 becomes serverId
  // '7'. This also checks the conversion.
  answers = { 'POST /notes': { note: { id: 7 } }, 'GET /notes?limit=40': { notes: [], nextCursor: null } };
  request.mockImplementation(async (method, path, body) => {
    // The answer is read from the table when the call arrives, so a test, or even an answer that
    // is still running, can replace what later calls get.
    const call = `${method} ${path}`;
    asked.push(body ? `${call} ${JSON.stringify(body)}` : call);
    const answer = answers[call];
    // A function gets the request's body, may wait before it answers, and rejects the request by
    // throwing. A call without an entry succeeds with an empty object, so tests list just the
    // answers that matter to them.
    return typeof answer === 'function' ? await answer(body) : (answer ?? {});
  });
  useAuthStore.setState({ user: { id: '1' } as never });
  await openPage();
});

/** The service keeps what is sent for this note. */
const keepChangesOf = (note: ReturnType<typeof stored>) => {
  // Each change is laid over the note as it was passed in, not over earlier changes, and the first
  // page then holds this note alone. Two changes in a row would lose the fields of the first.
  answers[`PATCH /notes/${note.id}`] = (fields: object) => {
    answers['GET /notes?limit=40'] = { notes: [{ ...note, ...fields }], nextCursor: null };
  };
};

/**
 * Reads the variable store at each call, so after openPage it shows the notes of the newest page.
 * Tests with two pages ask the older store directly.
 */
const notes = (): readonly Note[] => store.getState().notes;
const first = (): Note => notes()[0] as Note;
/** The requests that change something. */
const changes = () => asked.filter((call) => !call.startsWith('GET'));
/**
 * Cuts off the body. A path contains no space, so the first two parts are the method and the path.
 */
const calls = () => changes().map((call) => call.split(' ').slice(0, 2).join(' '));

test('a note written offline survives a reload, and is created only once even when the answer was lost', async () => {
  vi.stubGlobal('navigator', { onLine: false });
  const { id } = store.getState().addNote({ title: 'Список', body: '' });
  await sync.loadNotesFromServer();
  expect(asked).toEqual([]);

  await openPage();
  vi.stubGlobal('navigator', { onLine: true });
  answers['POST /notes'] = () => {
    throw new Error('lost');
  };
  await sync.syncPendingNotes();
  // The title changes after the first creation was sent. The repeated creation is answered with
  // the note as first created, so the new title needs a request of its own.
  store.getState().updateNote(id, { title: 'Список 2' });
  answers['POST /notes'] = { note: { id: 7 } };
  await sync.syncPendingNotes();
  // A repeated request returns the note as it was first created.
  expect(asked.at(-1)).toBe('PATCH /notes/7 {"title":"Список 2"}');
  // Both attempts carry the note's local id as clientId, which is what lets the service recognise
  // the second as a repetition. A new id for each attempt would create two notes.
  expect(asked.filter((call) => call.includes(`"clientId":"${id}"`))).toHaveLength(2);
  expect(first()).toMatchObject({ id, serverId: '7', title: 'Список 2', dirty: false });
});

test('a new note keeps its pin when only the pin could not be sent', async () => {
  const { id } = store.getState().addNote({ title: 'а', body: '' });
  store.getState().pinNote(id, true);
  answers['PATCH /notes/7'] = () => {
    throw refusal(503);
  };
  await sync.syncPendingNotes();
  // The service lists the note without its pin. If the failed request had left the note counted as
  // sent, reading this list would clear the pin.
  answers['GET /notes?limit=40'] = { notes: [stored('7', { title: 'а' })], nextCursor: null };
  answers['PATCH /notes/7'] = {};
  await sync.syncPendingNotes();
  expect(asked.at(-1)).toBe('PATCH /notes/7 {"pinned":true}');
  expect(first()).toMatchObject({ pinned: true, dirty: false });
});

test('changes made while a note is being sent are sent afterwards', async () => {
  const { id } = store.getState().addNote({ title: 'а', body: '' });
  answers['POST /notes'] = () => {
    // This edit falls between the sending of the first title and the arrival of the id. The answer
    // must add serverId without clearing dirty, or the second title would never be sent.
    store.getState().updateNote(id, { title: 'аб' });
    return { note: { id: 7 } };
  };
  await sync.syncPendingNotes();
  expect(first()).toMatchObject({ title: 'аб', serverId: '7', dirty: true });
  await sync.syncPendingNotes();
  expect(calls()).toEqual(['POST /notes', 'PATCH /notes/7']);
  expect(first().dirty).toBe(false);
});

test('an empty new note is never sent, but an emptied note is', async () => {
  const { id } = store.getState().addNote({ title: ' ', body: '' });
  store.getState().addReminder(id, 'пора', '2099-01-01T00:00:00.000Z');
  await sync.syncPendingNotes();
  expect(asked).toEqual([]);
  // No modules were reset since the page was opened, so this import returns the same module
  // instance that store came from.
  const { hasUnsentChanges } = await import('./notes-store');
  expect(hasUnsentChanges(store.getState())).toBe(false);
  store.getState().updateNote(id, { title: 'а' });
  await sync.syncPendingNotes();
  store.getState().updateNote(id, { title: '' });
  await sync.syncPendingNotes();
  // The reminder waits with its blank note, since its path needs the service's id. Once the title
  // is filled in, both go out. Emptying the title later is an ordinary change to a note that the
  // service already has.
  expect(calls()).toEqual(['POST /notes', 'POST /notes/7/reminder', 'PATCH /notes/7']);
});

test('a note that the service has lost is created again, with its pin and its reminder', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5')], nextCursor: null };
  await sync.loadNotesFromServer();
  answers['PATCH /notes/5'] = () => {
    throw refusal(404);
  };
  store.getState().pinNote('5', true);
  store.getState().addReminder('5', 'пора', '2099-01-01T00:00:00.000Z');
  asked = [];
  await sync.syncPendingNotes();
  // The refused pin leads to a new creation. The pin then goes out again under the new id, as does
  // the reminder; nothing may still be addressed to note 5 after the refusal.
  expect(calls()).toEqual(['PATCH /notes/5', 'POST /notes', 'PATCH /notes/7', 'POST /notes/7/reminder']);
  // The local id stays '5' although the service now calls the note 7. Code that holds the local
  // id, such as an open editor, can go on using it.
  expect(first()).toMatchObject({ id: '5', serverId: '7', pinned: true, dirty: false, reminderDirty: false });
});

test('a deleted note does not return, neither while its deletion is running nor with an older page', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5'), stored('6')], nextCursor: null };
  await sync.loadNotesFromServer();
  answers['DELETE /notes/5'] = () => {
    throw refusal(500);
  };
  store.getState().deleteNote('5');
  await sync.loadNotesFromServer();
  expect(notes().map(({ id }) => id)).toEqual(['6']);

  const old = { notes: [stored('5'), stored('6')], nextCursor: null };
  let reads = 0;
  answers['GET /notes?limit=40'] = async () => {
    // The deletion reads the note first.
    if ((reads += 1) === 1) return old;
    // While the old list is still on its way, the deletion of note 5 is completed and the new
    // title of note 6 is sent. When the old list arrives, neither pendingDeletes nor dirty shows
    // that it is outdated, so the load must know that both notes have changed since it was asked
    // for.
    answers['GET /notes?limit=40'] = { notes: [stored('6')], nextCursor: null };
    answers['DELETE /notes/5'] = {};
    store.getState().updateNote('6', { title: 'новое' });
    await sync.syncPendingNotes();
    return old;
  };
  await sync.loadNotesFromServer();
  expect(notes()).toMatchObject([{ id: '6', title: 'новое', dirty: false }]);
  expect(store.getState().pendingDeletes).toEqual([]);
});

// Each row gives what the service holds when the connection returns, and whether the note must
// survive. New words or a new title from elsewhere save it. A colour does not, and neither does a
// text that this device itself sent in a request whose answer was lost.
test.each([
  ['keeps what another device has written since', { body: '<p>хлеб</p><p>соль</p>' }, true],
  ['keeps a title that another device has given it since', { title: 'Купить' }, true],
  ['goes when only its colour has changed', { color: 'red' }, false],
  ['goes when the service has a text that this device has sent', { body: '<p>хлеб и чай</p>' }, false],
])('a note that was deleted offline %s', async (_, changed, stays) => {
  const note = stored('5', { body: '<p>хлеб</p>' });
  answers['GET /notes?limit=40'] = { notes: [note], nextCursor: null };
  await sync.loadNotesFromServer();
  answers['PATCH /notes/5'] = () => {
    throw new Error('lost');
  };
  store.getState().updateNote('5', { body: '<p>хлеб и чай</p>' });
  await sync.syncPendingNotes();
  vi.stubGlobal('navigator', { onLine: false });
  store.getState().deleteNote('5');
  // After this reload the deletion is known just from the stored record: pendingDeletes names the
  // note, and deletedTexts holds the texts to compare with the service's version.
  await openPage();

  vi.stubGlobal('navigator', { onLine: true });
  asked = [];
  answers['GET /notes?limit=40'] = { notes: [{ ...note, ...changed }], nextCursor: null };
  await sync.syncPendingNotes();
  expect(changes()).toEqual(stays ? [] : ['DELETE /notes/5']);
  expect(notes()).toMatchObject(stays ? [{ id: '5', ...changed }] : []);
  expect(store.getState().pendingDeletes).toEqual([]);
});

test('a deletion reads only the pages on which the note could have changed', async () => {
  const [old, sinceThen] = ['2026-06-01T10:00:00.000Z', '2099-01-01T00:00:00.000Z'];
  const serve = (updatedAt: string, fields = {}) => {
    answers['GET /notes?limit=40'] = { notes: [stored('1', { updatedAt })], nextCursor: 'x' };
    answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('5', fields), stored('6', fields)], nextCursor: null };
  };
  serve(old);
  await sync.loadAllNotes();
  store.getState().deleteNote('5');
  asked = [];
  await sync.syncPendingNotes();
  // The first page ends with a note that was last changed before the deletion, so a later change
  // to note 5 cannot be hidden behind cursor x, and that page is not requested.
  expect(asked).toEqual(['GET /notes?limit=40', 'DELETE /notes/5']);

  // While the device was away, others have changed this note, and then all notes of the first page.
  store.getState().deleteNote('6');
  // Now even the first page holds nothing but notes changed after the deletion, so the search has
  // to go on to the second page. There note 6 has a text that was not deleted here, and it comes
  // back.
  serve(sinceThen, { body: 'важное' });
  await sync.syncPendingNotes();
  expect(notes()).toMatchObject([{ id: '6', body: 'важное' }, { id: '1' }]);

  // A device without a connection has not heard of changes before the deletion either.
  vi.stubGlobal('navigator', { onLine: false });
  store.getState().deleteNote('6');
  vi.stubGlobal('navigator', { onLine: true });
  serve(old, { body: 'важное с телефона' });
  await sync.syncPendingNotes();
  expect(notes()).toMatchObject([{ id: '6', body: 'важное с телефона' }, { id: '1' }]);

  // After a reload, nobody knows when the note was deleted.
  store.getState().deleteNote('6');
  // The first page looks old again, as in the first case. The second page must be read all the
  // same, because the time of a deletion does not survive the reload.
  await openPage();
  serve(old, { body: 'важное и ещё' });
  await sync.syncPendingNotes();
  expect(notes()).toMatchObject([{ id: '6', body: 'важное и ещё' }]);
});

test('a note deleted while it is being created is also deleted on the service, even when the answer was lost', async () => {
  const { id } = store.getState().addNote({ title: 'а', body: '' });
  answers['POST /notes'] = () => {
    // The note has no serverId yet, so deleteNote records it in doubtfulDeletes, and does so just
    // when mayBeStored is set. The flag must therefore be set before the request leaves, or the
    // deletion would be forgotten.
    store.getState().deleteNote(id);
    throw new Error('lost');
  };
  await sync.syncPendingNotes();
  answers['POST /notes'] = { note: { id: 7 } };
  await openPage();
  await sync.syncPendingNotes();
  // The creation is repeated after the reload to learn the id that the service gave the note. With
  // id 7 known, the deletion can be sent.
  expect(calls()).toEqual(['POST /notes', 'POST /notes', 'DELETE /notes/7']);
  expect(notes()).toEqual([]);
});

test('two pages keep the notes of both', async () => {
  const here = store;
  store.getState().addNote({ title: 'здесь', body: '' });
  const other = sync;
  await openPage();
  store.getState().addNote({ title: 'там', body: '' });
  // This page has not yet read the note that the other page stored. Its store merges the stored
  // record before it applies the change; writing its own two notes directly would erase the third.
  here.getState().addNote({ title: 'опять здесь', body: '' });
  expect(
    here
      .getState()
      .notes.map(({ title }) => title)
      .sort(),
  ).toEqual(['здесь', 'опять здесь', 'там']);

  // Each page may change another field of the same note.
  const { id: shared } = first();
  here.getState().updateNote(shared, { color: 'red' });
  store.getState().updateNote(shared, { body: 'и там' });
  expect(here.getState().notes.find((note) => note.id === shared)).toMatchObject({ color: 'red' });
  // The older page has its colour but not yet the text written on the other page. The pin first
  // merges that text, so all three changes end up in one note.
  here.getState().pinNote(shared, true);
  const both = { color: 'red', body: 'и там', pinned: true };
  expect(here.getState().notes.find((note) => note.id === shared)).toMatchObject(both);

  // A note sent by one page counts as sent on the other.
  let id = 6;
  answers['POST /notes'] = () => ({ note: { id: (id += 1) } });
  await sync.syncPendingNotes();
  asked = [];
  // The stored record no longer contains the sent notes, just their ids in sentIds. The older page
  // must read such a missing note as sent and take over its id, not as deleted and not as still
  // unsent.
  await other.syncPendingNotes();
  expect(asked).toEqual([]);
  expect(here.getState().notes.every(({ dirty, serverId }) => !dirty && serverId)).toBe(true);
});

test("a reminder gets the service's id on all pages", async () => {
  const { id } = store.getState().addNote({ title: 'Поезд', body: '' });
  const at = '2099-01-01T00:00:00.000Z';
  store.getState().addReminder(id, 'пора', at);
  const here = store;
  await openPage();
  // Creating the reminder has no entry in answers and would return an empty object, so the
  // service's id 3 can come from this list alone.
  answers['GET /notes?limit=40'] = {
    notes: [stored('7', { title: 'Поезд', reminder: { id: 3, label: 'пора', at, fired: false } })],
  };
  await sync.syncPendingNotes();
  expect(store.getState().reminders).toMatchObject([{ id: '3', noteId: id }]);
  here.getState().addNote({ title: 'другое', body: '' });
  // The older page learns the new id from storage while it adds a note. The stored reminder names
  // the note by its service id 7, which has to be turned back into the local id.
  expect(here.getState().reminders).toMatchObject([{ id: '3', noteId: id }]);
  expect(here.getState().notes.find((note) => note.id === id)).toMatchObject({ serverId: '7', dirty: false });
});

test('a reminder that another device has set rings here too, in place of one that was deleted here offline', async () => {
  const reminder = { id: 3, label: 'пора', at: '2099-01-01T00:00:00.000Z', fired: false };
  answers['GET /notes?limit=40'] = { notes: [stored('5', { reminder })], nextCursor: null };
  await sync.loadNotesFromServer();
  vi.stubGlobal('navigator', { onLine: false });
  store.getState().deleteReminder('5');

  // Moves the clock one minute past the deletion, so the reminder that the service reports next is
  // met well after the local change.
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  vi.stubGlobal('navigator', { onLine: true });
  const later = { ...reminder, id: 4, label: 'в дорогу' };
  answers['GET /notes?limit=40'] = { notes: [stored('5', { reminder: later })], nextCursor: null };
  await sync.syncPendingNotes();
  now.mockRestore();
  expect(changes()).toEqual([]);
  expect(store.getState().reminders).toMatchObject([{ id: '4', noteId: '5' }]);
});

test('reminders of notes on later pages stay until all pages have been loaded', async () => {
  const reminder = { id: 3, label: 'пора', at: '2099-01-01T00:00:00.000Z', fired: false };
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2', { reminder })], nextCursor: null };
  // The user may scroll the list at the same time.
  await Promise.all([sync.loadAllNotes(), sync.loadNotesFromServer().then(sync.loadMoreNotesFromServer)]);
  expect(store.getState().hasMore).toBe(false);
  await sync.loadNotesFromServer();
  // Loading the list again shortens it to its first page. Note 2 is then not loaded, which is no
  // sign of its deletion, so its reminder must still ring.
  expect(notes().map(({ id }) => id)).toEqual(['1']);
  expect(store.getState().reminders).toMatchObject([{ id: '3', noteId: '2' }]);

  // A loaded note stays in the list until all pages have been loaded.
  await sync.loadMoreNotesFromServer();
  const seen: number[] = [];
  await sync.loadAllNotes(() => seen.push(notes().length));
  // The callback runs once for each page. The length stays at 2 after the first page too, so the
  // list does not shrink and grow again while it is being read.
  expect(seen).toEqual([2, 2]);
  answers['GET /notes?limit=40&cursor=x'] = { notes: [], nextCursor: null };
  await sync.loadAllNotes();
  expect(notes().map(({ id }) => id)).toEqual(['1']);
  expect(store.getState().reminders).toEqual([]);
});

test('a new note of another device appears with its page, before the notes of later pages', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2'), stored('3')], nextCursor: null };
  await sync.loadAllNotes();
  answers['GET /notes?limit=40'] = { notes: [stored('4'), stored('1')], nextCursor: 'x' };
  await sync.loadAllNotes();
  expect(notes().map(({ id }) => id)).toEqual(['1', '4', '2', '3']);
});

test('a list that is reloaded while a later page is loading has no gap', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2')], nextCursor: 'y' };
  let isFirstTime = true;
  answers['GET /notes?limit=40&cursor=y'] = async () => {
    // The reload puts the list back to page one and its cursor x while page y is under way.
    // Appending y at that point would give notes 1 and 3 without 2. The flag lets this happen
    // once, since y may be requested again.
    if (isFirstTime) await sync.loadNotesFromServer();
    isFirstTime = false;
    return { notes: [stored('3')], nextCursor: null };
  };
  await sync.loadAllNotes();
  expect(notes().map(({ id }) => id)).toEqual(['1', '2', '3']);
});

test('a note that arrives when the user returns stays, although its page was loaded before', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2')], nextCursor: null };
  await sync.loadNotesFromServer();
  vi.stubGlobal('document', { hidden: false });
  answers['GET /notes?limit=40'] = { notes: [stored('3'), stored('1')], nextCursor: 'x' };
  await sync.catchUpWithNotes();
  await sync.loadMoreNotesFromServer();
  expect(notes().map(({ id }) => id)).toEqual(['1', '3', '2']);
});

test('of a long list, a note that another device has deleted leaves, unless somebody writes in it', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1'), stored('2')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('3'), stored('4'), stored('5')], nextCursor: null };
  await sync.loadAllNotes();
  vi.stubGlobal('document', { hidden: false });
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('5', { title: 'новое имя' })], nextCursor: null };
  // Notes 2, 3 and 4 are missing from both pages of the service. Note 4 differs from the others
  // just by this local change, and it is the one that stays.
  store.getState().updateNote('4', { body: 'слово' });
  await sync.catchUpWithNotes();
  expect(notes().map(({ title }) => title)).toEqual(['заметка 1', 'заметка 4', 'новое имя']);
});

test('a long list is read by a few requests, also over a slow line', async () => {
  const slow = (page: object) => () => {
    // Each answer moves the clock on by a second. Without fake timers this affects the date alone;
    // useRealTimers below restores it.
    vi.setSystemTime(Date.now() + 1000);
    return page;
  };
  answers['GET /notes?limit=40'] = slow({ notes: [stored('1'), stored('2')], nextCursor: 'x' });
  answers['GET /notes?limit=40&cursor=x'] = slow({ notes: [stored('3'), stored('4')], nextCursor: null });
  await sync.loadAllNotes();
  vi.stubGlobal('document', { hidden: false });
  asked = [];
  await sync.catchUpWithNotes();
  vi.useRealTimers();
  expect(asked).toHaveLength(3);
});

test('a note that another device changes while a long list is being read stays', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2'), stored('3')], nextCursor: null };
  await sync.loadAllNotes();
  vi.stubGlobal('document', { hidden: false });
  answers['GET /notes?limit=40&cursor=x'] = () => {
    // Note 3 moves from the second page to the first between the two requests, so the first round
    // finds it on neither. Its new title can be known only after the first page has been read
    // again.
    answers['GET /notes?limit=40'] = { notes: [stored('3', { title: 'новое имя' }), stored('1')], nextCursor: 'x' };
    return { notes: [stored('2')], nextCursor: null };
  };
  await sync.catchUpWithNotes();
  expect(notes().map(({ title }) => title)).toEqual(['заметка 1', 'заметка 2', 'новое имя']);
});

test('notes can be loaded even if a sent change is never answered', async () => {
  store.getState().addNote({ title: 'а', body: '' });
  answers['POST /notes'] = () => new Promise(() => {});
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: null };
  vi.useFakeTimers();
  const loading = sync.loadNotesFromServer();
  // Loading waits for the pending creation, but not beyond this time. The fake timers are
  // installed before the load starts, so that its timer is among those moved forward.
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  await loading;
  expect(notes().map(({ title }) => title)).toEqual(['а', 'заметка 1']);
});

test('a change of one part of a note leaves what another device has written in the others', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5', { body: '<p>хлеб</p>' })], nextCursor: null };
  await sync.loadNotesFromServer();
  // The phone adds a paragraph, and this page has not heard of it.
  const written = stored('5', { body: '<p>хлеб</p><p>соль</p>' });
  answers['GET /notes?limit=40'] = { notes: [written], nextCursor: null };
  store.getState().pinNote('5', true);
  asked = [];
  await sync.syncPendingNotes();
  // Sending the whole note would replace the phone's two paragraphs with the single one known
  // here. The request may name just the field that was changed.
  expect(changes()).toEqual(['PATCH /notes/5 {"pinned":true}']);
  answers['GET /notes?limit=40'] = { notes: [{ ...written, pinned: true }], nextCursor: null };
  await sync.loadNotesFromServer();
  expect(first()).toMatchObject({ body: written.body, pinned: true, dirty: false });
});

test('two devices that write in the same note both keep their paragraphs, even after a lost answer', async () => {
  const [bread, salt, milk] = ['<p>хлеб</p>', '<p>соль</p>', '<p>молоко</p>'];
  let held = stored('5', { body: bread });
  let isAnswered = true;
  answers['GET /notes?limit=40'] = () => ({ notes: [held], nextCursor: null });
  answers['PATCH /notes/5'] = (fields: object) => {
    held = { ...held, ...fields };
    // The change is kept before the error is thrown: the service has the text, but the device
    // cannot know that.
    if (!isAnswered) throw new Error('lost');
  };
  await sync.loadNotesFromServer();
  held = stored('5', { body: bread + salt, color: 'red' });
  store.getState().updateNote('5', { body: bread + milk });
  isAnswered = false;
  await sync.syncPendingNotes();
  expect(held).toMatchObject({ body: bread + salt + milk, color: 'red' });

  isAnswered = true;
  store.getState().updateNote('5', { body: `${bread}${salt}<p>молоко и сыр</p>` });
  await openPage();
  await sync.syncPendingNotes();
  // The service already holds the milk paragraph from the unanswered request. Merging against the
  // older text would count it as another device's addition and leave it beside its edited form.
  expect(held.body).toBe(`${bread}${salt}<p>молоко и сыр</p>`);
  expect(first()).toMatchObject({ body: held.body, color: 'red', dirty: false });
});

test('a change waits while the latest note cannot be loaded', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5', { body: '<p>хлеб</p>' })], nextCursor: null };
  await sync.loadNotesFromServer();
  const body = '<p>хлеб</p><p>молоко</p>';
  store.getState().updateNote('5', { body, color: 'red' });
  answers['GET /notes?limit=40'] = () => {
    throw refusal(503);
  };
  await sync.syncPendingNotes();
  // Without the service's current text there is nothing to merge with, and sending the local body
  // could erase paragraphs written elsewhere.
  expect(changes()).toEqual([]);

  // The latest state of an older note is on a later page.
  answers['GET /notes?limit=40'] = { notes: [stored('6')], nextCursor: 'x' };
  const written = stored('5', { body: '<p>соль</p><p>хлеб</p>', color: 'red' });
  answers['GET /notes?limit=40&cursor=x'] = { notes: [written], nextCursor: null };
  keepChangesOf(written);
  await sync.syncPendingNotes();
  // The salt paragraph from the service is put before the local text. The colour is left out,
  // because the service already has red.
  expect(changes().at(-1)).toBe(`PATCH /notes/5 ${JSON.stringify({ body: `<p>соль</p>${body}` })}`);
  expect(first().dirty).toBe(false);
});

test('a new note whose answer was lost keeps what another device has added to it', async () => {
  const { id } = store.getState().addNote({ title: 'Купить', body: '<p>хлеб</p>' });
  answers['POST /notes'] = () => {
    throw new Error('lost');
  };
  await sync.syncPendingNotes();
  store.getState().updateNote(id, { body: '<p>белый хлеб</p>' });
  const onPhone = stored('7', { title: 'Купить на дачу', body: '<p>хлеб</p><p>соль</p>' });
  answers['GET /notes?limit=40'] = { notes: [onPhone], nextCursor: null };
  await sync.loadNotesFromServer();
  // The list shows the note twice until its creation is answered. The user may write in either.
  expect(notes()).toHaveLength(2);
  store.getState().updateNote('7', { body: '<p>хлеб</p><p>соль</p><p>чай</p>' });

  answers['POST /notes'] = { note: { id: 7 } };
  keepChangesOf(onPhone);
  await sync.syncPendingNotes();
  const body = '<p>белый хлеб</p><p>соль</p><p>чай</p>';
  // Three edits meet here: the local note changed the bread, the phone added salt, and the copy
  // under id 7 got tea. The phone's title needs no request, since the local note did not change
  // its own.
  expect(changes().at(-1)).toBe(`PATCH /notes/7 ${JSON.stringify({ body })}`);
  expect(notes()).toMatchObject([{ id, title: 'Купить на дачу', body, dirty: false }]);
});

test('words that another device has replaced unread are sent again', async () => {
  const note = stored('5', { body: '<p>хлеб</p>' });
  answers['GET /notes?limit=40'] = { notes: [note], nextCursor: null };
  await sync.loadNotesFromServer();
  store.getState().updateNote('5', { body: '<p>хлеб</p><p>соль</p>' });
  answers['PATCH /notes/5'] = () => {
    // The other device had read the note before.
    answers['GET /notes?limit=40'] = { notes: [{ ...note, body: '<p>хлеб и масло</p>' }], nextCursor: null };
    // Replaces the handler while it is answering, so the next change is kept. The list meanwhile
    // shows a text without the salt, from which the page has to notice that its accepted words are
    // gone.
    keepChangesOf(note);
  };
  await sync.syncPendingNotes();
  await sync.syncPendingNotes();
  const body = '<p>хлеб и масло</p><p>соль</p>';
  expect(changes().at(-1)).toBe(`PATCH /notes/5 ${JSON.stringify({ body })}`);
  expect(first()).toMatchObject({ body, dirty: false });
});

test('a page that was asked for earlier than another one does not replace it', async () => {
  const page = (title: string) => ({ notes: [stored('5', { title })], nextCursor: null });
  answers['GET /notes?limit=40'] = async () => {
    answers['GET /notes?limit=40'] = page('новое');
    vi.stubGlobal('document', { hidden: false });
    // This request starts later but finishes first. The outer one then returns the older title, so
    // the order of asking has to decide, not the order of arrival.
    await sync.catchUpWithNotes();
    return page('старое');
  };
  await sync.loadNotesFromServer();
  expect(first().title).toBe('новое');
});

test('a page of notes that was asked for before another open page had read a later text is not merged', async () => {
  const [bread, salt, milk] = ['<p>хлеб</p>', '<p>соль</p>', '<p>молоко</p>'];
  const page = (body: string) => ({ notes: [stored('5', { body })], nextCursor: null });
  answers['GET /notes?limit=40'] = page(bread);
  await sync.loadNotesFromServer();
  store.getState().writeNote('5', bread + milk, bread);
  const [ownStore, ownSync] = [store, sync];
  await openPage();

  vi.stubGlobal('document', { hidden: false });
  answers['GET /notes?limit=40'] = async () => {
    answers['GET /notes?limit=40'] = page(bread + salt);
    await sync.catchUpWithNotes();
    // Before this write, the older page merges the salt that the other page has read and stored.
    // The merge also marks the note as changed, which outdates the list that this page still waits
    // for.
    ownStore.getState().writeNote('5', bread + salt + milk, bread + salt + milk);
    return page(bread);
  };
  await ownSync.catchUpWithNotes();
  // Had the old list been merged, its missing salt would look like a removal by another device.
  // The saved text shows that the later version remains the basis for the next merge.
  expect(ownStore.getState().notes).toMatchObject([{ body: bread + salt + milk, saved: { body: bread + salt } }]);
});

test('a text typed on one page keeps what another page has loaded a moment before', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5', { body: '<p>хлеб</p>' })], nextCursor: null };
  await sync.loadNotesFromServer();
  store.getState().updateNote('5', { body: '<p>хлеб</p><p>соль</p>' });
  // The text was typed over a version without salt. Comparing it with what was shown limits the
  // change to the exclamation mark, so the paragraph that came in meanwhile is kept.
  store.getState().writeNote('5', '<p>хлеб!</p>', '<p>хлеб</p>');
  expect(first().body).toBe('<p>хлеб!</p><p>соль</p>');
});

test('a refused note keeps its text and says why, until the service takes it', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5')], nextCursor: null };
  await sync.loadNotesFromServer();
  store.getState().updateNote('5', { body: 'длинный текст' });
  answers['PATCH /notes/5'] = () => {
    throw refusal(429);
  };
  await sync.syncPendingNotes();
  // An overloaded service has decided nothing yet.
  expect(first()).toMatchObject({ dirty: true, refusal: undefined });
  answers['PATCH /notes/5'] = () => {
    throw Object.assign(refusal(400), { message: 'Текст заметки: не больше 200 000 знаков' });
  };
  await sync.syncPendingNotes();
  await sync.loadNotesFromServer();
  const reason = 'Текст заметки: не больше 200 000 знаков';
  expect(first()).toMatchObject({ body: 'длинный текст', dirty: true, refusal: reason });
  keepChangesOf(stored('5'));
  // A refused note is not sent again as it stands. An edit clears the refusal, which makes the
  // note count as waiting to be sent once more.
  store.getState().updateNote('5', { body: 'текст' });
  await sync.syncPendingNotes();
  expect(first()).toMatchObject({ body: 'текст', dirty: false, refusal: undefined });
});
