/** A note and its reminder, as this device holds them. */

import { asRecord, isRecord, toText } from '../../core/text/values';

export interface Reminder {
  /** Created on this device, and replaced by the service's id at the next load. */
  id: string;
  noteId: string;
  label: string;
  /** ISO time. */
  at: string;
  fired: boolean;
}

export interface Note {
  /** Never changes while the page is open. A new note has this id before the service knows the note. */
  id: string;
  serverId: string | null;
  title: string;
  /** HTML from the editor, or plain text until the note is first edited. */
  body: string;
  color: string;
  pinned: boolean;
  createdAt: string;
  updatedAt: string;
  reminder?: Reminder | null;
  /** The title, body, colour or pin has changes that the service does not have yet. */
  dirty: boolean;
  /**
   * The fields of a changed note as the service last had them. Only the differences are sent, and the changes of other
   * devices are found by comparing with them.
   */
  saved?: NoteFields;
  /** Changes that are being sent, or were sent without an answer. The service may have them. */
  sent?: Partial<NoteFields>;
  /** When this device has last changed a field, by its own clock. */
  changedAt?: Partial<Record<keyof NoteFields | 'reminder', number>>;
  /** Why the service has refused the last changes. */
  refusal?: string;
  reminderDirty?: boolean;
  /** While a new reminder is unsent: all earlier ones that the service may have. Missing if it has lost the note. */
  earlierReminders?: readonly (Reminder | null)[];
  /** The service was asked to create the note, but the answer may have been lost. */
  mayBeStored?: boolean;
}

/** The fields that are sent to the service. */
export type NoteFields = Pick<Note, 'title' | 'body' | 'color' | 'pinned'>;

export const EMPTY_FIELDS: NoteFields = { title: '', body: '', color: 'default', pinned: false };

export const fieldsOf = ({ title, body, color, pinned }: Note): NoteFields => ({ title, body, color, pinned });

export const isUnsent = ({ dirty, reminderDirty }: Note): boolean => dirty || reminderDirty === true;

export const isBlank = ({ title, body }: Note): boolean => !title.trim() && !body.trim();

/** A new note is sent with its first text, and so is its reminder. */
export const isWaitingForText = (note: Note): boolean => isBlank(note) && !note.serverId && !note.mayBeStored;

export const newNoteId = (): string => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 7)}`;

/** Reads a note of the service. Returns null when the value is not a note. */
export function readServerNote(value: unknown): Note | null {
  if (!isRecord(value)) return null;
  const id = toText(value.id);
  if (!id) return null;
  return {
    id,
    serverId: id,
    title: toText(value.title) ?? '',
    body: toText(value.body) ?? '',
    color: toText(value.color) ?? 'default',
    pinned: value.pinned === true,
    createdAt: toText(value.createdAt) ?? '',
    updatedAt: toText(value.updatedAt) ?? '',
    reminder: readReminder(value.reminder, id),
    dirty: false,
  };
}

function readReminder(value: unknown, noteId: string): Reminder | null {
  const { id, label, at, fired } = asRecord(value);
  const time = toText(at);
  if (!time) return null;
  return { id: toText(id) ?? noteId, noteId, label: toText(label) ?? '', at: time, fired: fired === true };
}

/** Gives a note of the service the id that it has on this device. */
export const adoptServerNote = (stored: Note, id: string): Note => ({
  ...stored,
  id,
  reminder: stored.reminder && { ...stored.reminder, noteId: id },
});
