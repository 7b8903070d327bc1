/*
 * Runs the real notes store and sync code against a made-up service and a device storage held in
 * memory. A test puts replies into `answers`, changes notes through the store, lets `sync` send or
 * load, and then reads the calls in `asked` and the resulting state. `openPage` loads the modules
 * anew over the same storage, which serves as a reload, or as a second page while a test still
 * holds the first. A reply given as a function runs while its request is on the way, so changes
 * and failures can fall into the middle of a sync.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { notesApiRequest } from '../core/api/service-client';
import { useAuthStore } from '../core/stores/auth-store';
import type { Note } from './note-records';

// The mock stays registered through `vi.resetModules`, so each page opened later calls this same
// function and `asked` records the calls of them all.
vi.mock('../core/api/service-client', () => ({ notesApiRequest: vi.fn() }));
const request = vi.mocked(notesApiRequest);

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
 * A refusal has a status; a plain Error stands for an answer that never arrived.
 */
const refusal = (status: number) => Object.assign(new Error(`HTTP ${status}`), { status });

/** What the service answers; a function may wait or refuse. */
let answers: Record<string, unknown>;
let asked: string[];
let storage: Map<string, string>;
/**
 * Both belong to the page opened last. A test with two pages must keep the earlier ones in
 * variables of its own before it calls `openPage`.
 */
let store: (typeof import('./notes-store'))['useNotesStore'];
let sync: typeof import('./notes-sync');

/** Opens the page anew, with whatever the device holds. */
async function openPage(): Promise<void> {
  // Module-level state, such as the text last seen in storage or a running pass, starts afresh in
  // the new instances. Pages that are still referenced go on with theirs.
  vi.resetModules();
  const auth = await import('../core/stores/auth-store');
  // The new page has an auth store of its own, so the signed-in user is copied from the one
  // imported at the top.
  auth.useAuthStore.setState(useAuthStore.getState());
  ({ useNotesStore: store } = await import('./notes-store'));
  sync = await import('./notes-sync');
}

beforeEach(async () => {
  storage = new Map();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => void storage.set(key, value),
    removeItem: (key: string) => void storage.delete(key),
  });
  vi.stubGlobal('navigator', { onLine: true });
  asked = [];
  answers = { 'POST /notes': { note: { id: 7 } }, 'GET /notes?limit=40': { notes: [], nextCursor: null } };
  request.mockImplementation(async (method, path, body) => {
    const call = `${method} ${path}`;
    asked.push(body ? `${call} ${JSON.stringify(body)}` : call);
    // Looked up when the call is made, so a test may change a reply between two passes or even
    // during one. A call without an entry succeeds with an empty object, which is why most PATCH
    // and DELETE calls need none.
    const answer = answers[call];
    return typeof answer === 'function' ? await answer(body) : (answer ?? {});
  });
  useAuthStore.setState({ user: { id: '1' } as never });
  await openPage();
});

const notes = (): readonly Note[] => store.getState().notes;
const first = (): Note => notes()[0] as Note;
const calls = () => asked.map((call) => call.split(' ').slice(0, 2).join(' '));

test('a note written offline outlives a reload, and arrives once although the answer was lost', async () => {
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
  store.getState().updateNote(id, { title: 'Список 2' });
  answers['POST /notes'] = { note: { id: 7 } };
  await sync.syncPendingNotes();
  // The service returns the note as it was first made.
  expect(asked.at(-1)).toBe('PATCH /notes/7 {"title":"Список 2","body":"","color":"default","pinned":false}');
  // The lost POST and its repetition carry the same `clientId`, the note's id on this device, even
  // across the reload.
  expect(asked.filter((call) => call.includes(`"clientId":"${id}"`))).toHaveLength(2);
  expect(first()).toMatchObject({ id, serverId: '7', title: 'Список 2', dirty: false });
});

test('what is written while a note is on its way goes out after it', async () => {
  const { id } = store.getState().addNote({ title: 'а', body: '' });
  answers['POST /notes'] = () => {
    store.getState().updateNote(id, { title: 'аб' });
    return { note: { id: 7 } };
  };
  await sync.syncPendingNotes();
  // The reply confirms the title that was sent, not the one typed meanwhile: the note has its
  // service id but stays dirty for the next pass.
  expect(first()).toMatchObject({ title: 'аб', serverId: '7', dirty: true });
  await sync.syncPendingNotes();
  expect(calls()).toEqual(['POST /notes', 'PATCH /notes/7']);
  expect(first().dirty).toBe(false);
});

test('an empty new note is never sent, but one that was emptied is', async () => {
  const { id } = store.getState().addNote({ title: ' ', body: '' });
  await sync.syncPendingNotes();
  expect(asked).toEqual([]);
  store.getState().updateNote(id, { title: 'а' });
  await sync.syncPendingNotes();
  // The note has a service id by now, so its emptiness is a change to send.
  store.getState().updateNote(id, { title: '' });
  await sync.syncPendingNotes();
  expect(calls()).toEqual(['POST /notes', 'PATCH /notes/7']);
});

test('a note that the service has lost is made again, with its pin and its reminder', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5')], nextCursor: null };
  await sync.loadNotesFromServer();
  answers['PATCH /notes/5'] = () => {
    throw refusal(404);
  };
  store.getState().pinNote('5', true);
  store.getState().addReminder('5', 'пора', '2099-01-01T00:00:00.000Z');
  asked = [];
  await sync.syncPendingNotes();
  // After the 404 the note is made anew as 7, and its pin and reminder follow in requests of their
  // own. The last GET is the reading that comes after a sending, for the sake of reminder ids. On
  // the device the note is still 5, so what refers to it holds.
  expect(calls()).toEqual([
    'PATCH /notes/5',
    'POST /notes',
    'PATCH /notes/7',
    'POST /notes/7/reminder',
    'GET /notes?limit=40',
  ]);
  expect(first()).toMatchObject({ id: '5', serverId: '7', pinned: true, dirty: false, reminderDirty: false });
});

test('a deleted note does not come back: not while that is on its way, nor by a page asked for before', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('5'), stored('6')], nextCursor: null };
  await sync.loadNotesFromServer();
  answers['DELETE /notes/5'] = () => {
    throw refusal(500);
  };
  store.getState().deleteNote('5');
  await sync.loadNotesFromServer();
  expect(notes().map(({ id }) => id)).toEqual(['6']);

  answers['GET /notes?limit=40'] = async () => {
    answers['DELETE /notes/5'] = {};
    // Both changes are sent and confirmed before the older page arrives. By then 5 is no longer
    // pending and 6 no longer dirty; the watch begun before the fetch has to tell that the page is
    // out of date.
    store.getState().updateNote('6', { title: 'новое' });
    await sync.syncPendingNotes();
    return { notes: [stored('5'), stored('6')], nextCursor: null };
  };
  await sync.loadNotesFromServer();
  expect(notes()).toMatchObject([{ id: '6', title: 'новое', dirty: false }]);
  expect(store.getState().pendingDeletes).toEqual([]);
});

test('a note deleted while it is being made is deleted on the service too, even when its answer was lost', async () => {
  const { id } = store.getState().addNote({ title: 'а', body: '' });
  answers['POST /notes'] = () => {
    store.getState().deleteNote(id);
    throw new Error('lost');
  };
  await sync.syncPendingNotes();
  answers['POST /notes'] = { note: { id: 7 } };
  await openPage();
  await sync.syncPendingNotes();
  // The device never learned the service's id for this note. It has to repeat the POST after the
  // reload to get 7, and only then can it ask for the deletion.
  expect(calls()).toEqual(['POST /notes', 'POST /notes', 'DELETE /notes/7']);
  expect(notes()).toEqual([]);
});

test('nothing is sent for somebody who has left, and it waits for them', async () => {
  store.getState().addNote({ title: 'а', body: '' });
  store.getState().addNote({ title: 'б', body: '' });
  answers['POST /notes'] = () => {
    // Signs in somebody else between request and answer, in the auth store of the open page; the
    // one imported at the top would not reach it.
    useAuthStoreOfPage.setState({ user: { id: '2' } as never });
    return { note: { id: 7 } };
  };
  const { useAuthStore: useAuthStoreOfPage } = await import('../core/stores/auth-store');
  await sync.syncPendingNotes();
  expect(calls()).toEqual(['POST /notes']);
  expect(notes()).toEqual([]);
  useAuthStoreOfPage.setState({ user: { id: '1' } as never });
  // Even the note whose POST was answered is still dirty, because the answer came after its owner
  // had gone. The newest note stands first.
  expect(notes().map(({ title, dirty }) => [title, dirty])).toEqual([
    ['б', true],
    ['а', true],
  ]);
});

test('two pages keep the notes of both', async () => {
  const here = store;
  store.getState().addNote({ title: 'здесь', body: '' });
  const other = sync;
  await openPage();
  store.getState().addNote({ title: 'там', body: '' });
  // The stubbed storage announces no changes, so the first page finds the other's note only when
  // it makes a change itself.
  here.getState().addNote({ title: 'опять здесь', body: '' });
  expect(
    here
      .getState()
      .notes.map(({ title }) => title)
      .sort(),
  ).toEqual(['здесь', 'опять здесь', 'там']);

  // One note may be changed in both, each time another part of it.
  const { id: shared } = first();
  here.getState().updateNote(shared, { color: 'red' });
  store.getState().updateNote(shared, { body: 'и там' });
  expect(here.getState().notes.find((note) => note.id === shared)).toMatchObject({ color: 'red' });
  // Pinning makes the first page read the storage again, and the other page's body is merged with
  // its own colour field by field.
  here.getState().pinNote(shared, true);
  const both = { color: 'red', body: 'и там', pinned: true };
  expect(here.getState().notes.find((note) => note.id === shared)).toMatchObject(both);

  // What one of them sends is sent for the other.
  let id = 6;
  // Three notes are waiting, and each needs an id of its own: 7, 8 and 9.
  answers['POST /notes'] = () => ({ note: { id: (id += 1) } });
  await sync.syncPendingNotes();
  asked = [];
  await other.syncPendingNotes();
  expect(asked).toEqual([]);
  expect(here.getState().notes.every(({ dirty, serverId }) => !dirty && serverId)).toBe(true);
});

test('a reminder takes the id that the service gives it, on all pages', async () => {
  const { id } = store.getState().addNote({ title: 'Поезд', body: '' });
  const at = '2099-01-01T00:00:00.000Z';
  store.getState().addReminder(id, 'пора', at);
  const here = store;
  await openPage();
  answers['GET /notes?limit=40'] = {
    notes: [stored('7', { title: 'Поезд', reminder: { id: 3, label: 'пора', at, fired: false } })],
  };
  await sync.syncPendingNotes();
  expect(store.getState().reminders).toMatchObject([{ id: '3', noteId: id }]);
  // This note only makes the first page read the storage, where the reminder has its new id. The
  // reminder's `noteId` stays the local id and does not become 7.
  here.getState().addNote({ title: 'другое', body: '' });
  expect(here.getState().reminders).toMatchObject([{ id: '3', noteId: id }]);
  expect(here.getState().notes.find((note) => note.id === id)).toMatchObject({ serverId: '7', dirty: false });
});

test('reminders of notes on further pages stay, until all pages say that they are gone', async () => {
  const reminder = { id: 3, label: 'пора', at: '2099-01-01T00:00:00.000Z', fired: false };
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2', { reminder })], nextCursor: null };
  // The list may be scrolled meanwhile.
  await Promise.all([sync.loadAllNotes(), sync.loadNotesFromServer().then(sync.loadMoreNotesFromServer)]);
  expect(store.getState().hasMore).toBe(false);
  await sync.loadNotesFromServer();
  expect(notes().map(({ id }) => id)).toEqual(['1']);
  expect(store.getState().reminders).toMatchObject([{ id: '3', noteId: '2' }]);

  // Whoever reads one of them keeps it until then.
  await sync.loadMoreNotesFromServer();
  const seen: number[] = [];
  await sync.loadAllNotes(() => seen.push(notes().length));
  // One call for each page. Note 2 is counted already at the first, as a list that begins again
  // keeps what it has not met until the last page.
  expect(seen).toEqual([2, 2]);
  answers['GET /notes?limit=40&cursor=x'] = { notes: [], nextCursor: null };
  await sync.loadAllNotes();
  expect(notes().map(({ id }) => id)).toEqual(['1']);
  expect(store.getState().reminders).toEqual([]);
});

test('a new note of another device stands with its page, before the notes of later ones', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2'), stored('3')], nextCursor: null };
  await sync.loadAllNotes();
  answers['GET /notes?limit=40'] = { notes: [stored('4'), stored('1')], nextCursor: 'x' };
  await sync.loadAllNotes();
  expect(notes().map(({ id }) => id)).toEqual(['1', '4', '2', '3']);
});

test('a list that begins anew while a later page is on its way has no gap', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2')], nextCursor: 'y' };
  let isFirstTime = true;
  answers['GET /notes?limit=40&cursor=y'] = async () => {
    // Puts the cursor back from y to x while page y is under way, so that page is dropped and read
    // again later. Added at once, it would give 1 and 3 and end the list without 2.
    if (isFirstTime) await sync.loadNotesFromServer();
    isFirstTime = false;
    return { notes: [stored('3')], nextCursor: null };
  };
  await sync.loadAllNotes();
  expect(notes().map(({ id }) => id)).toEqual(['1', '2', '3']);
});

test('a note that comes with the return of its user stays, though its page was read before', async () => {
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: 'x' };
  answers['GET /notes?limit=40&cursor=x'] = { notes: [stored('2')], nextCursor: null };
  await sync.loadNotesFromServer();
  vi.stubGlobal('document', { hidden: false });
  answers['GET /notes?limit=40'] = { notes: [stored('3'), stored('1')], nextCursor: 'x' };
  await sync.catchUpWithNotes();
  // This is the last page, at which unseen notes leave. Note 3 came by the catch-up and not by
  // paging, and stays because the catch-up records it as seen too.
  await sync.loadMoreNotesFromServer();
  expect(notes().map(({ id }) => id)).toEqual(['1', '3', '2']);
});

test('notes can be read although what was sent is never answered', async () => {
  store.getState().addNote({ title: 'а', body: '' });
  answers['POST /notes'] = () => new Promise(() => {});
  answers['GET /notes?limit=40'] = { notes: [stored('1')], nextCursor: null };
  // Fake timers must be in place before the load sets its limit. Advancing by 5000 ms ends the
  // wait while the POST is still open.
  vi.useFakeTimers();
  const loading = sync.loadNotesFromServer();
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  await loading;
  expect(notes().map(({ title }) => title)).toEqual(['а', 'заметка 1']);
});
