/**
 * The part of the notes that a device stores: unsent notes, all reminders, and unfinished deletions. Several pages
 * write the same record, so each page merges the others' changes before it writes.
 */

import { isSameData } from '../../core/text/same-data';
import { asRecord, entryOf, toText } from '../../core/text/values';
import type { DeletedTexts } from './deleted-texts';
import { markNoteChanged } from './note-freshness';
import { adoptServerNote, isUnsent, type Note, type Reminder } from './note-records';
import { afterReminding, afterSending, unsentFields } from './unsent-changes';

export interface NotesSnapshot {
  /** The user who owns these notes. */
  ownerUserId: string | null;
  notes: readonly Note[];
  /** The reminders of all notes, also of those that are not loaded. */
  reminders: readonly Reminder[];
  /** Notes that the service still has to delete. */
  pendingDeletes: readonly string[];
  /**
   * Notes that were deleted on this device before the service had confirmed their creation. The service may still have
   * created them.
   */
  doubtfulDeletes: readonly string[];
  /** What the notes of both lists said when they were deleted. */
  deletedTexts: DeletedTexts;
}

/**
 * `sentIds` holds the service's ids of notes that were created on this device, so that other pages know which notes
 * have been sent.
 */
type StoredNotes = NotesSnapshot & { sentIds: Record<string, string>; nextCursor: null; hasMore: true };

export function notesSnapshot(state: NotesSnapshot): StoredNotes {
  const { ownerUserId, notes, pendingDeletes, doubtfulDeletes } = state;
  const deleted = [...pendingDeletes, ...doubtfulDeletes];
  const kept = notes.filter((note) => isUnsent(note) || !note.serverId);
  const sent = notes.filter(({ id, serverId }) => serverId && serverId !== id);
  return {
    ownerUserId,
    notes: kept,
    reminders: renameNotes(state.reminders, notes, kept),
    pendingDeletes,
    doubtfulDeletes,
    deletedTexts: Object.fromEntries(deleted.map((id) => [id, state.deletedTexts[id]])),
    sentIds: Object.fromEntries(sent.map(({ id, serverId }) => [id, serverId ?? ''])),
    nextCursor: null,
    hasMore: true,
  };
}

/** Reads the record that another page, or an earlier start, has stored. */
export function readStoredNotes(value: unknown): StoredNotes {
  const record = asRecord(value);
  return {
    ownerUserId: toText(record.ownerUserId) ?? null,
    notes: listOf(record.notes).filter(isNote),
    reminders: listOf(record.reminders).filter(isReminder),
    pendingDeletes: listOf(record.pendingDeletes).filter(isText),
    doubtfulDeletes: listOf(record.doubtfulDeletes).filter(isText),
    deletedTexts: asRecord(record.deletedTexts) as DeletedTexts,
    sentIds: asRecord(record.sentIds) as Record<string, string>,
    nextCursor: null,
    hasMore: true,
  };
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const isText = (value: unknown): value is string => typeof value === 'string';
const isNote = (value: unknown): value is Note => hasTexts(value, 'id', 'title', 'body', 'createdAt', 'updatedAt');
const isReminder = (value: unknown): value is Reminder => hasTexts(value, 'id', 'noteId', 'label', 'at');
const hasTexts = (value: unknown, ...names: string[]): boolean => names.every((name) => isText(asRecord(value)[name]));

/** Reminders of notes that are not loaded use the service's id of the note, because it stays valid after a reload. */
export function renameNotes(
  reminders: readonly Reminder[],
  known: readonly Note[],
  loaded: readonly Note[],
): Reminder[] {
  const loadedIds = new Set(loaded.map(({ id }) => id));
  const serverIds = new Map(known.map(({ id, serverId }) => [id, serverId]));
  return reminders.map((reminder) => {
    const serverId = loadedIds.has(reminder.noteId) ? null : serverIds.get(reminder.noteId);
    return serverId && serverId !== reminder.noteId ? { ...reminder, noteId: serverId } : reminder;
  });
}

/**
 * Merges the changes that another page has made since `base`, the last version that both pages knew. If both have
 * changed a note, the later change wins.
 */
export function mergeStoredNotes<S extends NotesSnapshot>(own: S, base: StoredNotes, theirs: StoredNotes): S {
  const [findBefore, findTheirs, findOwn] = [finderOf(base.notes), finderOf(theirs.notes), finderOf(own.notes)];
  const pendingDeletes = mergeIds(own.pendingDeletes, base.pendingDeletes, theirs.pendingDeletes);
  const deleted = new Set(pendingDeletes);

  const merged = own.notes.flatMap((note) => {
    const [before, their] = [findBefore(note), findTheirs(note)];
    if (note.serverId && deleted.has(note.serverId)) return [];
    if (their) {
      const isNews = !isSameData(their, before) && (!isUnsent(note) || their.updatedAt >= note.updatedAt);
      if (!isNews) return [note];
      const serverId = their.serverId ?? note.serverId;
      // The other page may have read a later text of the service than the answer that this page waits for.
      if (serverId && !isSameData(their.saved, before?.saved)) markNoteChanged(serverId);
      return [{ ...adoptServerNote(their, note.id), serverId }];
    }
    if (!before) return [withReminderOf(note, base.reminders, theirs.reminders)];
    // The other page has sent the note, or has deleted it before the service knew it.
    const serverId = note.serverId ?? entryOf(theirs.sentIds, note.id) ?? null;
    if (!serverId) return [];
    markNoteChanged(serverId);
    const sent = afterReminding(afterSending(note, before, unsentFields(before)), before);
    return [withReminderOf({ ...sent, serverId }, base.reminders, theirs.reminders)];
  });
  const added = theirs.notes.filter((note) => !findOwn(note) && !findBefore(note));
  const notes = [...added, ...merged];
  return {
    ...own,
    notes,
    reminders: collectReminders(notes, [...own.reminders, ...theirs.reminders], deleted),
    pendingDeletes,
    doubtfulDeletes: mergeIds(own.doubtfulDeletes, base.doubtfulDeletes, theirs.doubtfulDeletes),
    deletedTexts: { ...theirs.deletedTexts, ...own.deletedTexts },
  };
}

/** Takes over the changes that the other page has made to the note's reminder, including its new id. */
function withReminderOf(note: Note, base: readonly Reminder[], theirs: readonly Reminder[]): Note {
  const isOfNote = ({ noteId }: Reminder) => noteId === note.id || noteId === note.serverId;
  const [before, their] = [base.find(isOfNote), theirs.find(isOfNote)];
  if (note.reminderDirty || isSameData(before, their)) return note;
  return { ...note, reminder: their ? { ...their, noteId: note.id } : null };
}

/**
 * The reminders of the given notes, and those of notes that are not loaded. A reminder that has rung stays marked as
 * rung.
 */
export function collectReminders(
  notes: readonly Note[],
  further: readonly Reminder[],
  deleted: ReadonlySet<string>,
): Reminder[] {
  const fired = new Set(further.filter((reminder) => reminder.fired).map(({ id }) => id));
  const known = new Set(notes.flatMap(({ id, serverId }) => [id, serverId ?? id]));
  const own = notes.flatMap(({ reminder }) => reminder ?? []);
  const others = further.filter(({ noteId }) => {
    if (known.has(noteId) || deleted.has(noteId)) return false;
    known.add(noteId);
    return true;
  });
  return [...own, ...others].map((reminder) =>
    fired.has(reminder.id) && !reminder.fired ? { ...reminder, fired: true } : reminder,
  );
}

/** Returns a function that finds the same note in a list. On another page the note may have another id. */
function finderOf(notes: readonly Note[]) {
  const byId = new Map(notes.flatMap((note) => [note.id, note.serverId ?? note.id].map((id) => [id, note] as const)));
  return ({ id, serverId }: Note): Note | undefined => byId.get(id) ?? byId.get(serverId ?? id);
}

/** The ids that either page has added, without those that either page has removed. */
function mergeIds(own: readonly string[], base: readonly string[], theirs: readonly string[]): readonly string[] {
  const all = [...new Set([...own, ...theirs])];
  const merged = all.filter((id) => !base.includes(id) || (own.includes(id) && theirs.includes(id)));
  return isSameData(merged, own) ? own : merged;
}
