import type { Service } from '../service.ts';

export interface NoteRow {
  id: number;
  ownerId: number;
  /** What the note is called on the device that made it. */
  clientId: string;
  title: string;
  /** HTML, or plain text until the note was first edited. */
  body: string;
  color: string;
  pinned: boolean;
  reminder?: { id: number; label: string; at: string };
  createdAt: string;
  updatedAt: string;
  /** Its last change of any kind, which decides its place in the list. */
  movedAt: string;
}

export const noteRows = (service: Service) => service.state.table<number, NoteRow>('notes');

/** Makes a note. One of the same device and name is the same note, as long as it is there. */
export function storeNote(service: Service, fields: Omit<NoteRow, 'id' | 'movedAt'>): NoteRow {
  const rows = noteRows(service);
  const known = [...rows.values()].find(
    ({ ownerId, clientId }) => ownerId === fields.ownerId && clientId && clientId === fields.clientId,
  );
  if (known) return known;
  const row = { ...fields, id: service.state.nextId('note'), movedAt: fields.updatedAt };
  rows.set(row.id, row);
  return row;
}

export function setNoteReminder(service: Service, note: NoteRow, label: string, at: string): void {
  note.reminder = { id: service.state.nextId('noteReminder'), label, at };
}
