import type { Service } from '../service.ts';

export interface NoteRow {
  id: number;
  ownerId: number;
  /** The id of the note on the device that created it. */
  clientId: string;
  title: string;
  /** HTML, or plain text until the first edit. */
  body: string;
  color: string;
  pinned: boolean;
  reminder?: { id: number; label: string; at: string; hasRung?: boolean };
  createdAt: string;
  updatedAt: string;
  /** The time of the last change of any kind. It decides the place in the list. */
  movedAt: string;
}

export const noteRows = (service: Service) => service.state.table<number, NoteRow>('notes');

/** Creates a note. If the device repeats the request with the same id, the existing note is returned. */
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
