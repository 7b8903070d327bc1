/** Exchanges the notes between this device and the service. */

import { isBrowserOnline } from '../../core/api/online';
import { isRecent } from '../../core/is-recent';
import { onReturn } from '../../core/on-return';
import { holdAlone, waitUntilFree } from '../../platform/browser/page-locks';
import { pause } from '../../platform/browser/pause';
import { mergeNotesPage, type MergeRules } from './merge-page';
import { watchNoteChanges } from './note-freshness';
import type { Note, Reminder } from './note-records';
import { fetchNotes, fetchNotesPage, type NoteInvite, postInviteAcceptance, postNoteShare } from './notes-api';
import { collectReminders, renameNotes } from './notes-snapshot';
import { ensureNotesOwner, followOtherPages, type NotesState, useNotesStore } from './notes-store';
import { sendPendingNotes } from './send-notes';

const NOTES_SYNC_DELAY_MS = 800;
/** How long loading waits for unsent changes to be sent. */
const SYNC_PATIENCE_MS = 5000;
/** A window that is open beside another device gets no event when the user comes back to it. */
const LOOK_EVERY_MS = 10_000;
/** A long list is read as a whole only now and then. */
const READ_ALL_EVERY_MS = 30_000;
const LOCK = 'talchat-notes-sync';

const { getState: read, setState: write } = useNotesStore;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Sends the changes after a pause, so that fast typing causes only one request. */
export function scheduleNotesSync(): void {
  clearTimeout(timer);
  timer = setTimeout(() => void syncPendingNotes(), NOTES_SYNC_DELAY_MS);
}

let running: Promise<void> | null = null;
let isWantedAgain = false;

/** Sends all unsent changes. If this is already running, it runs once more afterwards, and the caller does not wait. */
export async function syncPendingNotes(): Promise<void> {
  if (!isBrowserOnline()) return;
  if (running) {
    isWantedAgain = true;
    return;
  }
  running = runPasses();
  await running;
}

/** The same, but waits until everything has been tried. */
export async function sendAllNotes(): Promise<void> {
  await syncPendingNotes();
  await running;
}

async function runPasses(): Promise<void> {
  try {
    do {
      isWantedAgain = false;
      await sendAlone();
    } while (isWantedAgain);
  } finally {
    running = null;
  }
}

/** Only one of several pages sends at a time. The others learn from it which notes have been sent. */
async function sendAlone(): Promise<void> {
  let letGo = await holdAlone(LOCK);
  while (!letGo) {
    await waitUntilFree(LOCK);
    letGo = await holdAlone(LOCK);
  }
  try {
    followOtherPages();
    if (!ensureNotesOwner()) return;
    // After sending reminders, loads their new ids from the service. A push with the same id then replaces the page's
    // own notification.
    if (await sendPendingNotes()) await readLatestNotes();
  } finally {
    letGo();
  }
}

/**
 * Loads the first page, which holds the latest changes. The length of the list stays. With `removesGone`, notes that no
 * longer exist are removed, but only if the service has a single page. Resolves with whether it has more.
 */
async function readLatestNotes({ removesGone = false } = {}): Promise<boolean> {
  const isNewerHere = watchNoteChanges();
  try {
    const { notes, nextCursor } = await fetchNotesPage(null);
    // A complete load may be running. It must not remove these notes at its end.
    for (const { id } of notes) pass.seen.add(id);
    const rest = removesGone && nextCursor === null ? 'leaves' : 'stays';
    write((state) => joinPage(state, notes, { restOf: () => rest, isNewerHere }));
    return nextCursor !== null;
  } catch {
    return false; // The next load brings the changes.
  }
}

/** Reads all notes of a long list again. Those that the service has lost leave it. */
async function readKnownNotes(): Promise<void> {
  const isNewerHere = watchNoteChanges();
  const serverIds = read().notes.flatMap(({ serverId }) => serverId ?? []);
  const latest = await fetchNotes(serverIds);
  const gone = new Set(serverIds.filter((id) => !latest.has(id)));
  const restOf = (serverId: string) => (gone.has(serverId) ? 'leaves' : 'stays');
  write((state) => joinPage(state, [...latest.values()], { restOf, isNewerHere }));
}

/** Loads the changes of other devices while the notes are open. Returns the function that stops this. */
export function followOtherDevices(): () => void {
  const look = () => void catchUpWithNotes();
  const stopWaiting = onReturn(look);
  const timer = setInterval(look, LOOK_EVERY_MS);
  return () => {
    stopWaiting();
    clearInterval(timer);
  };
}

let isCatchingUp = false;
let readAllAt = -Infinity;

/**
 * Loads the changes that other devices have made while the user was away. Several events can announce a return, but
 * only one request runs.
 */
export async function catchUpWithNotes(): Promise<void> {
  if (isCatchingUp || document.hidden || !isBrowserOnline()) return;
  isCatchingUp = true;
  const hasMore = await readLatestNotes({ removesGone: true });
  if (hasMore && !isRecent(readAllAt, READ_ALL_EVERY_MS)) {
    readAllAt = Date.now();
    await readKnownNotes().catch(() => {
      // One of the next looks reads them.
    });
  }
  isCatchingUp = false;
}

/** Loads the first page of notes. Never rejects; a failure is stored in `loadError`. */
export const loadNotesFromServer = (): Promise<void> => loadPage({ begins: 'anew' });

/** Loads the next page of notes. Never rejects either. */
export const loadMoreNotesFromServer = (): Promise<void> => loadPage({});

/**
 * Loads all pages and calls `onPage` after each, because reminders, requested notes and search results can be on any
 * page. Notes that are on no page are removed only at the end, so that nothing is missing in between.
 */
export async function loadAllNotes(onPage?: () => void): Promise<void> {
  await loadPage({ begins: 'again' });
  for (;;) {
    await pageInProgress();
    onPage?.();
    const { nextCursor, loadError } = read();
    if (nextCursor === null || loadError !== null) return;
    await loadMoreNotesFromServer();
    // Without a network nothing is loaded.
    if (read().nextCursor === nextCursor && !read().loadingMore) return;
  }
}

/** The notes on the pages loaded since the first one, and the changes on this device since then. */
let pass = { seen: new Set<string>(), isNewerHere: watchNoteChanges() };

/**
 * Loads the next page, or the first one. "anew" shortens the list to the first page. "again" keeps the other notes
 * until all pages have been loaded.
 */
async function loadPage({ begins }: { begins?: 'anew' | 'again' }): Promise<void> {
  // A request without an answer, on this page or another one, must not block the loading.
  await Promise.race([syncPendingNotes(), pause(SYNC_PATIENCE_MS)]);
  const { nextCursor, loadingMore } = read();
  if (!ensureNotesOwner() || !isBrowserOnline() || (!begins && (nextCursor === null || loadingMore))) return;

  write({ loadingMore: true, loadError: null });
  const isNewerHere = watchNoteChanges();
  try {
    const page = await fetchNotesPage(begins ? null : nextCursor);
    // The list has been reloaded from its first page. Adding this page would leave a gap.
    if (!begins && read().nextCursor !== nextCursor) return;
    if (begins) pass = { seen: new Set(), isNewerHere };
    for (const { id } of page.notes) pass.seen.add(id);
    const place = { nextCursor: page.nextCursor, hasMore: page.nextCursor !== null };
    const unseen = begins === 'anew' || !place.hasMore ? 'leaves' : 'waits';
    const restOf = (serverId: string) => (pass.seen.has(serverId) || pass.isNewerHere(serverId) ? 'stays' : unseen);
    write((state) => ({
      ...joinPage({ ...state, ...place }, page.notes, { restOf, isNewerHere }),
      ...place,
      loadingMore: false,
      loadError: null,
    }));
  } catch (error) {
    const reason = error instanceof Error ? error.message : '';
    write({ loadingMore: false, loadError: reason || 'Не удалось загрузить заметки' });
  }
}

/** Waits for the page that is being loaded elsewhere, if there is one. */
function pageInProgress(): Promise<void> | undefined {
  if (!read().loadingMore) return undefined;
  return new Promise((resolve) => {
    const stop = useNotesStore.subscribe(({ loadingMore }) => {
      if (loadingMore) return;
      stop();
      resolve();
    });
  });
}

/** Creates an invitation to take a copy of a note. */
export async function createNoteShareInvite(noteId: string): Promise<NoteInvite> {
  await sendAllNotes();
  const note = read().notes.find(({ id }) => id === noteId);
  if (!note?.serverId) throw new Error('Сначала добавьте текст в заметку');
  // The service would hand out what it still has, such as words that the user has just deleted.
  if (note.dirty) throw new Error('Изменения ещё не сохранены');
  return postNoteShare(note.serverId);
}

/** Accepts an invitation to copy a note. Resolves with the id of the copy. */
export async function acceptNoteShareInvite(token: string): Promise<string> {
  const noteId = await postInviteAcceptance(token);
  await loadNotesFromServer();
  return noteId;
}

type JoinRules = Pick<MergeRules, 'restOf' | 'isNewerHere'>;

function joinPage(state: NotesState, page: readonly Note[], rules: JoinRules): Pick<NotesState, 'notes' | 'reminders'> {
  const deleted = new Set(state.pendingDeletes);
  const notes = mergeNotesPage(state.notes, page, { ...rules, deleted });
  const reminders = collectReminders(notes, renameNotes(state.reminders, state.notes, notes), deleted);
  // Reminders without a loaded note stay while there are more pages.
  return { notes, reminders: state.hasMore ? reminders : remindersOf(notes, reminders) };
}

function remindersOf(notes: readonly Note[], reminders: readonly Reminder[]): Reminder[] {
  const ids = new Set(notes.map(({ id }) => id));
  return reminders.filter(({ noteId }) => ids.has(noteId));
}
