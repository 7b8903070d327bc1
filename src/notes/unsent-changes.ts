/** The changes of a note that the service does not have yet, and how they join the changes of other devices. */

import { isSameData } from '../core/text/same-data';
import { mergeTexts } from './merge-texts';
import { fieldsOf, type Note, type NoteFields } from './note-records';
import { noteTextToHtml } from './note-text';

/** The changed fields. All of them count as changed while it is unknown what the service has. */
export function unsentFields(note: Note): Partial<NoteFields> {
  if (!note.dirty) return {};
  const fields = Object.entries(fieldsOf(note));
  return Object.fromEntries(fields.filter(([name, value]) => value !== note.saved?.[name as keyof NoteFields]));
}

/** Whether the text has changes. Another device may have changed the same text. */
export const hasUnsentText = ({ serverId, saved, body, sentBody }: Note): boolean =>
  serverId !== null && saved !== undefined && (body !== saved.body || sentBody !== undefined);

/** Adds the changes of other devices, which `stored` has, to a changed note. A field changed on both sides stays. */
export function withChangesOfOthers(note: Note, stored: Note): Note {
  const current = fieldsOf(stored);
  if (!note.dirty || !note.saved || isSameData(current, note.saved)) return note;
  return { ...note, ...current, ...unsentFields(note), body: mergeBodies(note, note.saved, current), saved: current };
}

function mergeBodies({ body, sentBody }: Note, saved: NoteFields, current: NoteFields): string {
  if (body === current.body || (body === saved.body && sentBody === undefined)) return current.body;
  // When an answer was lost, other devices may already have continued the text that was sent.
  const bases = [saved.body, sentBody ?? saved.body].map(noteTextToHtml);
  return mergeTexts(bases, noteTextToHtml(body), noteTextToHtml(current.body));
}

/** The note after an earlier state of it, `sent`, has reached the service. Later changes are still unsent. */
export function afterSending(note: Note, sent: Note): Note {
  const saved = { ...fieldsOf(sent), ...note.saved, ...unsentFields(sent) };
  const dirty = note.dirty && !isSameData(fieldsOf(note), saved);
  const isReminderSent = note.reminder?.id === sent.reminder?.id;
  return {
    ...note,
    dirty,
    saved: dirty ? saved : undefined,
    sentBody: undefined,
    mayBeStored: undefined,
    refusal: undefined,
    reminderDirty: !isReminderSent && note.reminderDirty,
  };
}
