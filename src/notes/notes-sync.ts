/** How notes travel between this device and the service. */

import { holdAlone, waitUntilFree } from '../platform/page-locks';
import { mergeNotesPage, type MergeRules } from './merge-page';
import { watchNoteChanges } from './note-freshness';
import type { Note, Reminder } from './note-records';
import { fetchNotesPage, type NoteInvite, postInviteAcceptance, postNoteShare } from './notes-api';
import { collectReminders, renameNotes } from './notes-snapshot';
import { ensureNotesOwner, followOtherPages, type NotesState, useNotesStore } from './notes-store';
import { sendPendingNotes } from './send-notes';

const NOTES_SYNC_DELAY_MS = 800;
/** How long reading waits for what is being sent. */
const SYNC_PATIENCE_MS = 5000;
const LOCK = 'talchat-notes-sync';

const { getState: read, setState: write } = useNotesStore;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Sends what has changed after a pause, so that a burst of changes goes out once. */
export function scheduleNotesSync(): void {
  clearTimeout(timer);
  timer = setTimeout(() => void syncPendingNotes(), NOTES_SYNC_DELAY_MS);
}

let running: Promise<void> | null = null;
let isWantedAgain = false;

/** Sends what the service does not have. A pass that runs already is followed by one more, and nobody waits for it. */
export async function syncPendingNotes(): Promise<void> {
  if (!isNotesOnline()) return;
  if (running) {
    isWantedAgain = true;
    return;
  }
  running = runPasses();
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

/** Of several pages one sends at a time; the others learn from it what has arrived. */
async function sendAlone(): Promise<void> {
  let letGo = await holdAlone(LOCK);
  while (!letGo) {
    await waitUntilFree(LOCK);
    letGo = await holdAlone(LOCK);
  }
  try {
    followOtherPages();
    // The service gives reminders ids of its own, by which its notification and ours are known as one.
    if (ensureNotesOwner() && (await sendPendingNotes())) await readLatestNotes();
  } finally {
    letGo();
  }
}

/**
 * Brings what was changed last, which stands on the service's first page. The list keeps its length; notes that are
 * gone are taken out on request, where that page is all there is.
 */
async function readLatestNotes({ removesGone = false } = {}): Promise<void> {
  const owner = ensureNotesOwner();
  const isNewerHere = watchNoteChanges();
  try {
    const { notes, nextCursor } = await fetchNotesPage(null);
    if (ensureNotesOwner() !== owner) return;
    // A list that is still being read must not drop at its end what has come this way.
    for (const { id } of notes) pass.seen.add(id);
    const rest = removesGone && nextCursor === null ? 'leaves' : 'stays';
    write((state) => joinPage(state, notes, { restOf: () => rest, isNewerHere }));
  } catch {
    // The next load brings them.
  }
}

let isCatchingUp = false;

/** Takes in what other devices have changed while the user was away; several signs of a return come together. */
export async function catchUpWithNotes(): Promise<void> {
  if (isCatchingUp || document.hidden || !isNotesOnline()) return;
  isCatchingUp = true;
  await readLatestNotes({ removesGone: true });
  isCatchingUp = false;
}

/** Brings the first page of the service's notes. Never rejects: `loadError` tells of a failure. */
export const loadNotesFromServer = (): Promise<void> => loadPage({ begins: 'anew' });

/** The same for the next page. */
export const loadMoreNotesFromServer = (): Promise<void> => loadPage({});

/**
 * Goes through all pages, and tells of each: dates, single notes and what a search looks for may stand on any of them.
 * What is on none leaves the list at the end, so that nothing is missing meanwhile.
 */
export async function loadAllNotes(onPage?: () => void): Promise<void> {
  await loadPage({ begins: 'again' });
  for (;;) {
    await pageInProgress();
    onPage?.();
    const { nextCursor, loadError } = read();
    if (nextCursor === null || loadError !== null) return;
    await loadMoreNotesFromServer();
    // Without a network nothing is asked.
    if (read().nextCursor === nextCursor && !read().loadingMore) return;
  }
}

/** The notes on the pages since the first one, and what was changed here since then. */
let pass = { seen: new Set<string>(), isNewerHere: watchNoteChanges() };

/**
 * Brings the next page, or the first: a list that begins anew has only the notes of that page at first, one that begins
 * again keeps the others until all have been read.
 */
async function loadPage({ begins }: { begins?: 'anew' | 'again' }): Promise<void> {
  const owner = ensureNotesOwner();
  // A connection that has gone silent, here or in another page, keeps nobody from reading.
  await Promise.race([syncPendingNotes(), new Promise((resolve) => setTimeout(resolve, SYNC_PATIENCE_MS))]);
  const { nextCursor, loadingMore } = read();
  if (!owner || !isNotesOnline() || (!begins && (nextCursor === null || loadingMore))) return;

  write({ loadingMore: true, loadError: null });
  const isNewerHere = watchNoteChanges();
  try {
    const page = await fetchNotesPage(begins ? null : nextCursor);
    if (ensureNotesOwner() !== owner) return;
    // The list has begun again meanwhile: this page would leave a gap behind its beginning.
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
    if (ensureNotesOwner() !== owner) return;
    const reason = error instanceof Error ? error.message : '';
    write({ loadingMore: false, loadError: reason || 'Не удалось загрузить заметки' });
  }
}

/** The page that somebody else is loading, if any. */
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

/** Invites others to take a copy of a note. */
export async function createNoteShareInvite(noteId: string): Promise<NoteInvite> {
  await syncPendingNotes();
  // It may have been running already, perhaps with this very note.
  await running;
  const serverId = read().notes.find(({ id }) => id === noteId)?.serverId;
  if (!serverId) throw new Error('Сначала добавьте текст в заметку');
  return postNoteShare(serverId);
}

/** Takes a copy of the note that an invitation offers; resolves with its id. */
export async function acceptNoteShareInvite(token: string): Promise<string> {
  const noteId = await postInviteAcceptance(token);
  await loadNotesFromServer();
  return noteId;
}

/** True as well where the device cannot tell. */
const isNotesOnline = (): boolean => typeof navigator === 'undefined' || navigator.onLine !== false;

type JoinRules = Pick<MergeRules, 'restOf' | 'isNewerHere'>;

function joinPage(state: NotesState, page: readonly Note[], rules: JoinRules): Pick<NotesState, 'notes' | 'reminders'> {
  const deleted = new Set(state.pendingDeletes);
  const notes = mergeNotesPage(state.notes, page, { ...rules, deleted });
  const reminders = collectReminders(notes, renameNotes(state.reminders, state.notes, notes), deleted);
  // The notes of further reminders may stand on pages to come.
  return { notes, reminders: state.hasMore ? reminders : remindersOf(notes, reminders) };
}

function remindersOf(notes: readonly Note[], reminders: readonly Reminder[]): Reminder[] {
  const ids = new Set(notes.map(({ id }) => id));
  return reminders.filter(({ noteId }) => ids.has(noteId));
}
