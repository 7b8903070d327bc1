import { errorStatus, isRefused, messageOf } from '../../core/api/api-errors';
import { isDeletedText } from './deleted-texts';
import { haveArrived } from './last-words';
import { loadLatestNotes } from './latest-notes';
import { firstDeletionOf, markNoteChanged } from './note-freshness';
import { EMPTY_FIELDS, fieldsOf, isUnsent, isWaitingForText, type Note } from './note-records';
import { deleteStoredNote, patchStoredNote, postNote, putReminder } from './notes-api';
import { useNotesStore, withId } from './notes-store';
import { afterReminding, afterSending, joinCopies, unsentFields, withChangesOfOthers } from './unsent-changes';

const { getState: read, setState: write } = useNotesStore;

const REFUSED = 'Сервер не принял изменения';

/**
 * Sends deletions and then notes, one after another. Failed changes stay marked and are sent next time. Resolves with
 * whether notes have got new reminders, from this device or a later one from another.
 */
export async function sendPendingNotes(): Promise<boolean> {
  for (const clientId of read().doubtfulDeletes) await attempt(() => resolveDoubt(clientId));
  if (read().pendingDeletes.length > 0) await attempt(sendDeletions);
  const notes = read().notes.filter(isUnsent);
  for (const note of notes) {
    await attempt(() => sendNote(note).catch((error: unknown) => explainRefusal(note, error)));
  }
  const settled = notes.filter(({ reminderDirty }) => reminderDirty).map(({ id }) => findNote(id));
  return settled.some((note) => note?.reminder && !note.reminderDirty);
}

async function attempt(task: () => Promise<void>): Promise<void> {
  try {
    await task();
  } catch {
    // The next pass tries again.
  }
}

/** A refused note stays as it is, and shows why. Other failures pass by themselves. */
function explainRefusal({ id }: Note, error: unknown): void {
  if (!isRefused(error) || errorStatus(error) === 404) return;
  changeNote(id, (note) => ({ ...note, sent: undefined, refusal: messageOf(error, REFUSED) }));
}

/**
 * Finds the service's id of a note that was deleted here while it was being created. Repeating the creation does not
 * create a second note.
 */
async function resolveDoubt(clientId: string): Promise<void> {
  const { serverId } = await postNote(clientId, EMPTY_FIELDS);
  deleteCreated(clientId, serverId);
}

function deleteCreated(clientId: string, serverId: string): void {
  write(({ pendingDeletes, doubtfulDeletes, deletedTexts }) => ({
    pendingDeletes: withId(pendingDeletes, serverId),
    doubtfulDeletes: doubtfulDeletes.filter((id) => id !== clientId),
    deletedTexts: { ...deletedTexts, [serverId]: deletedTexts[clientId] },
  }));
}

async function sendDeletions(): Promise<void> {
  const { pendingDeletes } = read();
  const latestOf = await loadLatestNotes(pendingDeletes, firstDeletionOf(pendingDeletes));
  for (const serverId of pendingDeletes) {
    await attempt(async () => {
      const latest = await latestOf(serverId);
      const texts = read().deletedTexts[serverId];
      if (latest && texts && !isDeletedText(texts, latest)) takeBack(latest);
      else await deleteNote(serverId);
    });
  }
}

/** Another device has written in the note since it was deleted here. */
function takeBack(note: Note): void {
  write(({ notes, reminders, pendingDeletes }) => ({
    notes: [note, ...notes],
    reminders: note.reminder ? [...reminders, note.reminder] : reminders,
    pendingDeletes: pendingDeletes.filter((id) => id !== note.id),
  }));
}

async function deleteNote(serverId: string): Promise<void> {
  try {
    await deleteStoredNote(serverId);
  } catch (error) {
    if (errorStatus(error) !== 404) throw error;
  }
  markNoteChanged(serverId);
  write(({ pendingDeletes }) => ({ pendingDeletes: pendingDeletes.filter((id) => id !== serverId) }));
}

async function sendNote({ id }: Note): Promise<void> {
  const note = findNote(id);
  if (!note) return;
  if (isWaitingForText(note)) return changeNote(id, (now) => ({ ...now, dirty: false }));
  if (note.dirty) await sendFields(note);
  await sendReminder(id);
}

/** Sends the changed fields of a note. A note that the service does not have, or has lost, is created. */
async function sendFields({ id, serverId }: Note): Promise<void> {
  if (serverId) {
    try {
      return await sendChanges(id, serverId);
    } catch (error) {
      if (errorStatus(error) !== 404) throw error;
    }
  }
  await createNote(id);
}

/**
 * Sends the differences from the service's latest state. If that state cannot be loaded, they wait, because they would
 * undo what other devices have changed.
 */
async function sendChanges(id: string, serverId: string): Promise<void> {
  const latest = await joinLatest(id, serverId);
  const note = findNote(id);
  // Another page may have changed the note at this moment.
  const isJoined = latest === null || (latest && note?.saved?.body === latest.body);
  if (!note || !isJoined) return;
  // The service had everything, and another device has deleted the note since.
  if (latest === null && (await haveArrived(serverId, note)) && findNote(id) === note) return forgetNote(id);
  const changes = unsentFields(note);
  if (Object.keys(changes).length > 0) {
    changeNote(id, (now) => ({ ...now, sent: changes }));
    await patchStoredNote(serverId, changes);
    markNoteChanged(serverId);
    // Another device may have read the note before, and replaced this text by its own since.
    if (changes.body !== undefined && (await joinLatest(id, serverId))) return;
    changeNote(id, (now) => afterSending(now, note, changes));
  }
}

const forgetNote = (id: string): void =>
  write(({ notes, reminders }) => ({
    notes: notes.filter((note) => note.id !== id),
    reminders: reminders.filter(({ noteId }) => noteId !== id),
  }));

/**
 * Adds what other devices have changed. Resolves with the service's latest state: null if the service has lost the note,
 * undefined if it did not answer.
 */
async function joinLatest(id: string, serverId: string): Promise<Note | null | undefined> {
  try {
    const latestOf = await loadLatestNotes([serverId]);
    const latest = await latestOf(serverId);
    if (latest) changeNote(id, (note) => withChangesOfOthers(note, latest));
    return latest;
  } catch {
    return undefined;
  }
}

async function createNote(id: string): Promise<void> {
  const note = findNote(id);
  if (!note) return;
  const fields = fieldsOf(note);
  const isRepeated = note.serverId !== null || note.mayBeStored === true;
  // The pin is sent once more by itself, which may fail.
  const saved = { ...fields, pinned: false };
  const attempt = isRepeated ? { sent: { body: fields.body } } : { saved };
  changeNote(id, (now) => ({ ...now, ...attempt, mayBeStored: true, earlierReminders: undefined }));
  const created = await postNote(id, fields);
  adoptCreated(note, created);
  // The service may have the note from an earlier attempt, and other devices may have changed it.
  if (isRepeated) return sendChanges(id, created.serverId);
  if (fields.pinned) await patchStoredNote(created.serverId, { pinned: true });
  markNoteChanged(created.serverId);
  changeNote(id, (now) => afterSending(now, { ...note, saved }, fields));
}

/** Takes over the service's id. A loaded page may have brought the note already, as a second one. */
function adoptCreated(sent: Note, { serverId, createdAt, updatedAt }: Awaited<ReturnType<typeof postNote>>): void {
  if (!findNote(sent.id)) return deleteCreated(sent.id, serverId);
  const second = read().notes.find((note) => note.id !== sent.id && note.serverId === serverId);
  write(({ notes }) => ({ notes: notes.filter((note) => note !== second) }));
  changeNote(sent.id, (note) => {
    const isEdited = note.updatedAt !== sent.updatedAt;
    const time = isEdited ? note.updatedAt : (updatedAt ?? note.updatedAt);
    const whole = second ? joinCopies(note, second) : note;
    return { ...whole, serverId, mayBeStored: undefined, createdAt: createdAt ?? note.createdAt, updatedAt: time };
  });
}

async function sendReminder(id: string): Promise<void> {
  const { serverId, reminderDirty } = findNote(id) ?? {};
  if (!serverId || !reminderDirty || (await joinLatest(id, serverId)) === undefined) return;
  const note = findNote(id);
  if (!note?.serverId || !note.reminderDirty) return;
  try {
    await putReminder(note.serverId, note.reminder);
  } catch (error) {
    const isLost = errorStatus(error) === 404;
    // The next pass creates the note again, and then sets the reminder.
    if (isLost && note.reminder) changeNote(id, (now) => ({ ...now, dirty: true, saved: undefined }));
    if (!isLost || note.reminder) throw error;
  }
  markNoteChanged(note.serverId);
  changeNote(id, (now) => afterReminding(now, note));
}

const findNote = (id: string): Note | undefined => read().notes.find((note) => note.id === id);

const changeNote = (id: string, change: (note: Note) => Note): void =>
  write(({ notes }) => ({ notes: notes.map((note) => (note.id === id ? change(note) : note)) }));
