import { create } from 'zustand';
import { useAuthStore } from '../../core/stores/auth-store';
import { getRememberedUserId, getSignedInUserId } from '../../core/stores/signed-in-user';
import { textsOf } from './deleted-texts';
import { mergeBodies } from './merge-bodies';
import { markNoteDeleted } from './note-freshness';
import { fieldsOf, isUnsent, isWaitingForText, newNoteId, type Note, type Reminder } from './note-records';
import type { NotesSnapshot } from './notes-snapshot';
import { loadNotesOfOwner, loadStoredNotes, mergeOtherPages, storeNotes, storeNotesOfOwner } from './notes-storage';

export interface NotesState extends NotesSnapshot {
  /** The cursor of the service's next page. */
  nextCursor: string | null;
  hasMore: boolean;
  loadingMore: boolean;
  /** The reason why the last load failed. */
  loadError: string | null;
}

interface NotesActions {
  addNote: (fields: { title: string; body: string; color?: string }) => Note;
  updateNote: (id: string, fields: Partial<Pick<Note, 'title' | 'body' | 'color'>>) => void;
  /** Saves a text that was made from `shown`. Another page may have changed the note since. */
  writeNote: (id: string, body: string, shown: string) => void;
  pinNote: (id: string, pinned: boolean) => void;
  deleteNote: (id: string) => void;
  addReminder: (noteId: string, label: string, at: string) => Reminder;
  deleteReminder: (noteId: string) => void;
  /** Marks a reminder as rung, so that it does not ring again. */
  markReminderFired: (id: string) => void;
}

const changeListeners = new Set<() => void>();

const NOTHING: NotesState = {
  ownerUserId: null,
  notes: [],
  reminders: [],
  pendingDeletes: [],
  doubtfulDeletes: [],
  deletedTexts: {},
  nextCursor: null,
  hasMore: true,
  loadingMore: false,
  loadError: null,
};

/**
 * The notes of the signed-in user. Every change is visible at once and survives a reload. `notes-sync.ts` exchanges the
 * notes with the service.
 */
export const useNotesStore = create<NotesState & NotesActions>()((set, get) => {
  const change = (read: (state: NotesState) => Partial<NotesState>) => {
    ensureNotesOwner();
    // Another page may have changed another field of the same note.
    followOtherPages();
    set(read(get()));
    for (const listener of changeListeners) listener();
  };
  const changeNote = (id: string, edit: (note: Note) => Partial<Note>) =>
    change(({ notes }) => ({
      notes: notes.map((note) => {
        if (note.id !== id) return note;
        const saved = note.dirty || !note.serverId ? note.saved : fieldsOf(note);
        return { ...note, ...edit(note), dirty: true, saved, refusal: undefined };
      }),
    }));

  return {
    ...NOTHING,
    ...loadStoredNotes(),

    addNote: ({ title, body, color = 'default' }) => {
      const now = new Date().toISOString();
      const note = { id: newNoteId(), serverId: null, title, body, color, pinned: false, dirty: true };
      const added = { ...note, createdAt: now, updatedAt: now };
      change(({ notes }) => ({ notes: [added, ...notes] }));
      return added;
    },
    updateNote: (id, fields) =>
      changeNote(id, ({ changedAt }) => {
        const times = Object.fromEntries(Object.keys(fields).map((name) => [name, Date.now()]));
        return { ...fields, updatedAt: new Date().toISOString(), changedAt: { ...changedAt, ...times } };
      }),
    writeNote: (id, body, shown) =>
      changeNote(id, (note) => ({
        body: mergeBodies(shown, body, note.body),
        updatedAt: new Date().toISOString(),
      })),
    pinNote: (id, pinned) => changeNote(id, () => ({ pinned })),
    deleteNote: (id) =>
      change(({ notes, reminders, pendingDeletes, doubtfulDeletes, deletedTexts }) => {
        const note = notes.find((one) => one.id === id);
        if (note?.serverId) markNoteDeleted(note.serverId);
        const isDoubtful = note?.serverId === null && note.mayBeStored;
        return {
          notes: notes.filter((one) => one !== note),
          reminders: reminders.filter(({ noteId }) => noteId !== id),
          pendingDeletes: note?.serverId ? withId(pendingDeletes, note.serverId) : pendingDeletes,
          doubtfulDeletes: isDoubtful ? withId(doubtfulDeletes, id) : doubtfulDeletes,
          deletedTexts: note ? { ...deletedTexts, [note.serverId ?? id]: textsOf(note) } : deletedTexts,
        };
      }),

    addReminder: (noteId, label, at) => {
      const reminder = { id: newNoteId(), noteId, label, at, fired: false };
      change(({ notes, reminders }) => {
        // The note may have been deleted while the user chose the time.
        if (!notes.some(({ id }) => id === noteId)) return {};
        return {
          notes: notes.map((note) => (note.id === noteId ? withReminder(note, reminder) : note)),
          reminders: [...reminders.filter((one) => one.noteId !== noteId), reminder],
        };
      });
      return reminder;
    },
    // By the note, because a new reminder soon gets another id from the service.
    deleteReminder: (noteId) =>
      change(({ notes, reminders }) => ({
        notes: notes.map((note) => (note.id === noteId ? withReminder(note, null) : note)),
        reminders: reminders.filter((reminder) => reminder.noteId !== noteId),
      })),
    markReminderFired: (id) =>
      set(({ reminders }) => ({
        reminders: reminders.map((reminder) => (reminder.id === id ? { ...reminder, fired: true } : reminder)),
      })),
  };
});

const withReminder = (note: Note, reminder: Reminder | null): Note => ({
  ...note,
  reminder,
  reminderDirty: true,
  earlierReminders: [...(note.earlierReminders ?? []), note.reminder ?? null],
  changedAt: { ...note.changedAt, reminder: Date.now() },
});

export const withId = (ids: readonly string[], id: string): readonly string[] =>
  ids.includes(id) ? ids : [...ids, id];

/** Calls the listener after every change that has to be sent. Returns the function that removes the listener. */
export function onNotesChange(listener: () => void): () => void {
  changeListeners.add(listener);
  return () => void changeListeners.delete(listener);
}

/** Whether nothing has been loaded from the service yet. */
export const isNothingLoaded = ({ hasMore, nextCursor }: NotesState): boolean => hasMore && nextCursor === null;

/** Whether anything waits to be sent. A refused note waits until the user changes it. */
export const hasUnsentChanges = ({ notes, pendingDeletes, doubtfulDeletes }: NotesState): boolean =>
  notes.some((note) => isUnsent(note) && !note.refusal && !isWaitingForText(note)) ||
  pendingDeletes.length + doubtfulDeletes.length > 0;

/** Makes sure that the store holds the notes of the signed-in user, and returns the user's id. */
export function ensureNotesOwner(): string | null {
  const userId = getSignedInUserId();
  const state = useNotesStore.getState();
  if (!userId || state.ownerUserId === userId) return userId;
  if (state.ownerUserId) storeNotesOfOwner(state);
  useNotesStore.setState({ ...NOTHING, ...loadNotesOfOwner(userId), ownerUserId: userId });
  storeNotesOfOwner(useNotesStore.getState());
  return userId;
}

/** Empties the store after its user has signed out. The user's notes stay in a record of their own. */
export function leaveNotesOwner(): void {
  followOtherPages();
  const state = useNotesStore.getState();
  if (!state.ownerUserId || state.ownerUserId === getRememberedUserId()) return;
  // Emptying the store also empties the pages' common record. This makes room for the user's own record.
  useNotesStore.setState(NOTHING);
  storeNotesOfOwner(state);
}

/** Merges the changes that other pages have made since the last check. */
export function followOtherPages(): void {
  const state = useNotesStore.getState();
  const merged = mergeOtherPages(state);
  if (merged === state) return;
  isFollowing = true;
  useNotesStore.setState(merged);
  isFollowing = false;
}

/** Changes from other pages are already stored. If pages stored them again, they would answer each other endlessly. */
let isFollowing = false;

useNotesStore.subscribe(() => {
  if (isFollowing) return;
  followOtherPages();
  storeNotes(useNotesStore.getState());
});
useAuthStore.subscribe(ensureNotesOwner);
ensureNotesOwner();
