/** The requests for notes. */

import { createAnswerOrder } from '../../core/answer-order';
import { toOwnTime } from '../../core/api/service-clock';
import { notesApiRequest } from '../../core/api/service-client';
import { asRecord, recordsOf, toText } from '../../core/text/values';
import { type Note, type NoteFields, readServerNote, type Reminder } from './note-records';
import { decryptNoteField } from './notes-crypto';

const NOTES_PAGE_SIZE = 40;

/** An invitation to take a copy of somebody's note. */
export interface NoteInvite {
  url: string;
  title: string;
  canAccept: boolean;
  accepted: boolean;
}

interface NotesPage {
  notes: Note[];
  nextCursor: string | null;
  /** False if the answer has no list of notes. Then there may be none, or the answer may be broken. */
  namesNotes: boolean;
}

const pageOrder = createAnswerOrder();

/** Loads a page. What it holds is never older than the pages that were loaded before. */
export async function fetchNotesPage(cursor: string | null): Promise<NotesPage> {
  for (;;) {
    const isNewest = pageOrder.ask();
    const page = await requestNotesPage(cursor);
    if (isNewest()) return page;
  }
}

/**
 * Loads the latest state of notes, by their ids. Those that the service no longer has are missing, and so may be those
 * that have not changed since `since`.
 */
export async function fetchNotes(serverIds: readonly string[], since = 0): Promise<Map<string, Note>> {
  const found = new Map<string, Note>();
  /** Resolves with the place of the next page, if it is needed. */
  const readPage = async (cursor: string | null): Promise<string | null> => {
    // The service tells notes only by pages. Those with the latest changes come first.
    const { notes, nextCursor, namesNotes } = await fetchNotesPage(cursor);
    // The notes would seem to be lost, and what other devices have written in them would be replaced.
    if (!namesNotes) throw new Error('The service has named no notes');
    for (const note of notes) if (serverIds.includes(note.id)) found.set(note.id, note);
    const isRestOlder = toOwnTime(notes.at(-1)?.updatedAt ?? '') < since;
    return isRestOlder || found.size >= serverIds.length ? null : nextCursor;
  };
  const second = await readPage(null);
  for (let cursor = second; cursor !== null;) cursor = await readPage(cursor);
  // A note that changes meanwhile moves to the first page, and would seem to be lost.
  if (second !== null && found.size < serverIds.length) await readPage(null);
  return found;
}

async function requestNotesPage(cursor: string | null): Promise<NotesPage> {
  const from = cursor === null ? '' : `&cursor=${encodeURIComponent(cursor)}`;
  const reply = asRecord(await notesApiRequest('GET', `/notes?limit=${NOTES_PAGE_SIZE}${from}`));
  const notes = recordsOf(reply.notes)
    .map(readServerNote)
    .filter((note) => note !== null);
  return {
    notes: await Promise.all(notes.map(decryptNote)),
    nextCursor: toText(reply.nextCursor) || null,
    namesNotes: reply.notes !== undefined,
  };
}

async function decryptNote(note: Note): Promise<Note> {
  const { reminder } = note;
  const [title, body, label] = await Promise.all([note.title, note.body, reminder?.label ?? ''].map(decryptNoteField));
  return { ...note, title: title ?? '', body: body ?? '', reminder: reminder && { ...reminder, label: label ?? '' } };
}

/** Creates a note. Repeating the request with the same `clientId` does not create a second one. */
export async function postNote(clientId: string, fields: NoteFields) {
  const { note } = asRecord(await notesApiRequest('POST', '/notes', { clientId, ...fields }));
  const { id, createdAt, updatedAt } = asRecord(note);
  const serverId = toText(id);
  if (!serverId) throw new Error('The service has named no id for the note');
  return { serverId, createdAt: toText(createdAt), updatedAt: toText(updatedAt) };
}

export async function patchStoredNote(serverId: string, fields: Partial<NoteFields>): Promise<void> {
  await notesApiRequest('PATCH', pathOf(serverId), fields);
}

export async function deleteStoredNote(serverId: string): Promise<void> {
  await notesApiRequest('DELETE', pathOf(serverId));
}

/** Sets the reminder of a note, or removes it. */
export async function putReminder(serverId: string, reminder: Reminder | null | undefined): Promise<void> {
  const path = `${pathOf(serverId)}/reminder`;
  if (reminder) await notesApiRequest('POST', path, { label: reminder.label, at: reminder.at });
  else await notesApiRequest('DELETE', path);
}

export const postNoteShare = async (serverId: string): Promise<NoteInvite> =>
  readInvite(await notesApiRequest('POST', `${pathOf(serverId)}/share`));

/** The details of an invitation. */
export const getNoteShareInvite = async (token: string): Promise<NoteInvite> =>
  readInvite(await notesApiRequest('GET', invitePath(token)));

/** Accepts an invitation. Resolves with the id of the new copy. */
export async function postInviteAcceptance(token: string): Promise<string> {
  const { noteId } = asRecord(await notesApiRequest('POST', `${invitePath(token)}/accept`));
  return toText(noteId) ?? '';
}

const pathOf = (serverId: string) => `/notes/${encodeURIComponent(serverId)}`;
const invitePath = (token: string) => `/notes/invites/${encodeURIComponent(token)}`;

function readInvite(reply: unknown): NoteInvite {
  const { url, title, canAccept, accepted } = asRecord(asRecord(reply).invite);
  return {
    url: toText(url) ?? '',
    title: toText(title) ?? '',
    canAccept: canAccept === true,
    accepted: accepted === true,
  };
}
