/**
 * What a device keeps of the notes: those that the service does not have yet, all reminders, and what is being deleted.
 * Several pages write the same record, so each takes in what others have written before it writes itself.
 */

import { isSameData } from '../core/text/same-data';
import { asRecord, toText } from '../core/text/values';
import { adoptServerNote, fieldsOf, isUnsent, type Note, type Reminder } from './note-records';

export interface NotesSnapshot {
  /** Whose notes these are. */
  ownerUserId: string | null;
  notes: readonly Note[];
  /** One for every note that has one, also for notes that are not loaded. */
  reminders: readonly Reminder[];
  /** Notes that the service still has to delete. */
  pendingDeletes: readonly string[];
  /** Deleted notes of this device which the service may have made all the same. */
  doubtfulDeletes: readonly string[];
}

/** `sentIds` tells other pages which of their unsent notes have arrived, by their ids here. */
export type StoredNotes = NotesSnapshot & { sentIds: Record<string, string>; nextCursor: null; hasMore: true };

export function notesSnapshot(state: NotesSnapshot): StoredNotes {
  const { ownerUserId, notes, pendingDeletes, doubtfulDeletes } = state;
  const kept = notes.filter((note) => isUnsent(note) || !note.serverId);
  const sent = notes.filter(({ id, serverId }) => serverId && serverId !== id);
  return {
    ownerUserId,
    notes: kept,
    reminders: renameNotes(state.reminders, notes, kept),
    pendingDeletes,
    doubtfulDeletes,
    sentIds: Object.fromEntries(sent.map(({ id, serverId }) => [id, serverId ?? ''])),
    nextCursor: null,
    hasMore: true,
  };
}

/** Reads what an earlier page, or another one, has stored. */
export function readStoredNotes(value: unknown): StoredNotes {
  const record = asRecord(value);
  return {
    ownerUserId: toText(record.ownerUserId) ?? null,
    notes: listOf(record.notes).filter(isNote),
    reminders: listOf(record.reminders).filter(isReminder),
    pendingDeletes: listOf(record.pendingDeletes).filter(isText),
    doubtfulDeletes: listOf(record.doubtfulDeletes).filter(isText),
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

/** Notes that are not loaded go by the service's ids, which outlast the page. */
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
 * Takes in what another page has changed since `base`, which both have known. Where both have changed a note, the
 * later change counts.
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
      return [isNews ? { ...adoptServerNote(their, note.id), serverId: their.serverId ?? note.serverId } : note];
    }
    if (!before) return [withReminderOf(note, base.reminders, theirs.reminders)];
    // The other page has sent it, or deleted it before the service knew of it.
    const serverId = note.serverId ?? theirs.sentIds[note.id] ?? null;
    if (!serverId) return [];
    const isSent = isSameContent(note, before);
    const sent = { ...note, serverId, ...(isSent && { dirty: false, reminderDirty: false }) };
    return [withReminderOf(sent, base.reminders, theirs.reminders)];
  });
  const added = theirs.notes.filter((note) => !findOwn(note) && !findBefore(note));
  const notes = [...added, ...merged];
  return {
    ...own,
    notes,
    reminders: collectReminders(notes, [...own.reminders, ...theirs.reminders], deleted),
    pendingDeletes,
    doubtfulDeletes: mergeIds(own.doubtfulDeletes, base.doubtfulDeletes, theirs.doubtfulDeletes),
  };
}

/** The note with what the other page has learned of its reminder: that it has changed, or got the service's id. */
function withReminderOf(note: Note, base: readonly Reminder[], theirs: readonly Reminder[]): Note {
  const isOfNote = ({ noteId }: Reminder) => noteId === note.id || noteId === note.serverId;
  const [before, their] = [base.find(isOfNote), theirs.find(isOfNote)];
  if (note.reminderDirty || isSameData(before, their)) return note;
  return { ...note, reminder: their ? { ...their, noteId: note.id } : null };
}

/** Whether nothing that is sent differs. */
export const isSameContent = (a: Note, b: Note): boolean =>
  isSameData(fieldsOf(a), fieldsOf(b)) && (a.reminder?.id ?? null) === (b.reminder?.id ?? null);

/** The reminders of these notes, and of further ones that are not loaded; what has rung does not ring again. */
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

/** Finds the same note among others, also where it has another id: that of the page which made it. */
function finderOf(notes: readonly Note[]) {
  const byId = new Map(notes.flatMap((note) => [note.id, note.serverId ?? note.id].map((id) => [id, note] as const)));
  return ({ id, serverId }: Note): Note | undefined => byId.get(id) ?? byId.get(serverId ?? id);
}

/** Ids that either page has added, without those that either has taken out. */
function mergeIds(own: readonly string[], base: readonly string[], theirs: readonly string[]): readonly string[] {
  const all = [...new Set([...own, ...theirs])];
  const merged = all.filter((id) => !base.includes(id) || (own.includes(id) && theirs.includes(id)));
  return isSameData(merged, own) ? own : merged;
}
