import { errorStatus, messageOf } from '../core/api/api-errors';
import { markNoteChanged } from './note-freshness';
import { fieldsOf, isBlank, isUnsent, type Note } from './note-records';
import { deleteStoredNote, patchStoredNote, postNote, putReminder } from './notes-api';
import { useNotesStore, withId } from './notes-store';
import { afterSending, unsentFields } from './unsent-changes';

const { getState: read, setState: write } = useNotesStore;

const REFUSED = 'Сервер не принял изменения';

/**
 * Sends deletions and then notes, one after another. Failed changes stay marked and are sent next time. Resolves with
 * whether any reminders were among them.
 */
export async function sendPendingNotes(): Promise<boolean> {
  for (const clientId of read().doubtfulDeletes) await attempt(() => resolveDoubt(clientId));
  for (const serverId of read().pendingDeletes) await attempt(() => deleteNote(serverId));
  const notes = read().notes.filter(isUnsent);
  for (const note of notes) {
    await attempt(() => sendNote(note).catch((error: unknown) => explainRefusal(note, error)));
  }
  return notes.some(({ reminder, reminderDirty }) => reminder && reminderDirty);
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
  const status = errorStatus(error) ?? 0;
  if (status >= 400 && status < 500 && status !== 404) patchNote(id, { refusal: messageOf(error, REFUSED) });
}

/**
 * Finds the service's id of a note that was deleted here while it was being created. Repeating the creation does not
 * create a second note.
 */
async function resolveDoubt(clientId: string): Promise<void> {
  const { serverId } = await postNote(clientId, { title: '', body: '', color: 'default', pinned: false });
  deleteCreated(clientId, serverId);
}

function deleteCreated(clientId: string, serverId: string): void {
  write(({ pendingDeletes, doubtfulDeletes }) => ({
    pendingDeletes: withId(pendingDeletes, serverId),
    doubtfulDeletes: doubtfulDeletes.filter((id) => id !== clientId),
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

async function sendNote(note: Note): Promise<void> {
  if (isBlank(note) && !note.serverId && !note.mayBeStored) return patchNote(note.id, { dirty: false });
  const serverId = note.dirty ? await storeNote(note) : note.serverId;
  if (!serverId) return;
  if (note.reminderDirty) await sendReminder(note, serverId);
  markNoteChanged(serverId);
  write(({ notes }) => ({
    notes: notes.map((now) => {
      const isSent = now.id === note.id || now.serverId === serverId;
      return isSent ? { ...afterSending(now, note), serverId } : now;
    }),
  }));
}

/**
 * Sends a note and resolves with its id at the service. A note that the service does not have, or has lost, is created.
 */
async function storeNote(note: Note): Promise<string> {
  const { id, serverId, pinned } = note;
  const changes = unsentFields(note);
  const hasChanges = Object.keys(changes).length > 0;
  if (serverId) {
    try {
      if (!hasChanges) return serverId;
      patchNote(id, { sentBody: changes.body });
      await patchStoredNote(serverId, changes);
      return serverId;
    } catch (error) {
      if (errorStatus(error) !== 404) throw error;
    }
  }
  const isRepeated = serverId !== null || note.mayBeStored;
  // After attempts with different contents nobody knows which one the service has stored.
  patchNote(id, { mayBeStored: true, saved: isRepeated && hasChanges ? undefined : fieldsOf(note) });
  const created = await postNote(id, fieldsOf(note));
  adoptCreated(note, created);
  // The answer to a repeated request contains the note as it was first created.
  if (serverId !== null) await patchStoredNote(created.serverId, fieldsOf(note));
  else if (isRepeated && hasChanges) await patchStoredNote(created.serverId, changes);
  else if (pinned) await patchStoredNote(created.serverId, { pinned });
  return created.serverId;
}

function adoptCreated(sent: Note, { serverId, createdAt, updatedAt }: Awaited<ReturnType<typeof postNote>>): void {
  if (!read().notes.some(({ id }) => id === sent.id)) return deleteCreated(sent.id, serverId);
  write(({ notes }) => ({
    notes: notes
      // A loaded page may already contain the note, before its creation was answered.
      .filter((note) => note.id === sent.id || note.serverId !== serverId)
      .map((note) => {
        if (note.id !== sent.id) return note;
        const isEdited = note.updatedAt !== sent.updatedAt;
        const time = isEdited ? note.updatedAt : (updatedAt ?? note.updatedAt);
        return { ...note, serverId, createdAt: createdAt ?? note.createdAt, updatedAt: time };
      }),
  }));
}

async function sendReminder({ id, reminder }: Note, serverId: string): Promise<void> {
  try {
    await putReminder(serverId, reminder);
  } catch (error) {
    if (errorStatus(error) === 404 && !reminder) return;
    // The service has lost the note. The next pass creates it again, and then sets the reminder.
    if (errorStatus(error) === 404) patchNote(id, { dirty: true, saved: undefined });
    throw error;
  }
}

const patchNote = (id: string, patch: Partial<Note>): void =>
  write(({ notes }) => ({ notes: notes.map((note) => (note.id === id ? { ...note, ...patch } : note)) }));
