/** The changes of a note that the service does not have yet, and how they join the changes of other devices. */

import { toOwnTime } from '../../core/api/service-clock';
import { isSameData } from '../../core/text/same-data';
import { holdsBody, mergeBodies } from './merge-bodies';
import { adoptServerNote, EMPTY_FIELDS, fieldsOf, type Note, type NoteFields } from './note-records';

/** The changed fields. All of them count as changed while it is unknown what the service has. */
export const unsentFields = (note: Note): Partial<NoteFields> =>
  note.dirty ? pickFields(fieldsOf(note), (name, value) => value !== note.saved?.[name]) : {};

/** A change is sent at once. One that is older than this has waited for the network or for the next start. */
const WAITED_MS = 3000;

const hasWaited = ({ changedAt }: Note, name: keyof NonNullable<Note['changedAt']>): boolean =>
  Date.now() - Number(changedAt?.[name]) > WAITED_MS;

/**
 * Adds the changes of other devices, which `stored` has, to a changed note. Texts are merged. In the other fields, the
 * later choice wins, even if it was sent earlier.
 */
export function withChangesOfOthers(changed: Note, stored: Note): Note {
  const note = withReminderOfOthers(changed, stored);
  if (!note.dirty) return note;
  const { saved = EMPTY_FIELDS, sent = {} } = note;
  const current = fieldsOf(stored);
  // After a lost answer, the service may have the changes that were sent, and other devices may have continued them.
  const arrived = pickFields(sent, (name, value) =>
    name === 'body' ? holdsBody(current.body, String(value), saved.body) : current[name] !== saved[name],
  );
  const base = { ...saved, ...arrived };
  const isOutdated = (name: keyof NoteFields) =>
    current[name] !== base[name] &&
    hasWaited(note, name) &&
    Number(note.changedAt?.[name]) < toOwnTime(stored.updatedAt);
  const own = pickFields(fieldsOf(note), (name, value) => value !== base[name] && !isOutdated(name));
  return settle({
    ...note,
    ...current,
    ...own,
    body: mergeBodies(base.body, note.body, current.body),
    saved: current,
    sent: pickFields(sent, (name) => !(name in arrived)),
  });
}

/**
 * The service does not tell when a reminder was set. What another device has set while this device's reminder waited
 * counts as later.
 */
function withReminderOfOthers(note: Note, stored: Note): Note {
  const { reminder, reminderDirty, earlierReminders } = note;
  if (!reminderDirty || !earlierReminders || !hasWaited(note, 'reminder')) return note;
  const { reminder: current } = adoptServerNote(stored, note.id);
  const isOwn = [...earlierReminders, reminder].some((own) => own?.at === current?.at && own?.label === current?.label);
  return isOwn ? note : { ...note, reminder: current, reminderDirty: false, earlierReminders: undefined };
}

/** Joins two copies of the same note, which this device has taken for different ones. */
export function joinCopies(note: Note, copy: Note): Note {
  const stored = { ...copy, ...copy.saved };
  const merged = withChangesOfOthers(note, stored);
  const body = mergeBodies(stored.body, merged.body, copy.body);
  return { ...merged, ...unsentFields(copy), body, dirty: true, saved: fieldsOf(stored) };
}

/**
 * The note after `changes` of an earlier state of it, `before`, have reached the service. If a page of the service was
 * merged in the meantime, it may be older or newer than the changes. Then the next page has to show what became of them.
 */
export function afterSending(note: Note, before: Note, changes: Partial<NoteFields>): Note {
  const answered = { ...note, refusal: undefined, mayBeStored: undefined };
  if (!note.dirty || !isSameData(note.saved, before.saved)) return answered;
  const sent = pickFields(note.sent ?? {}, (name) => !(name in changes));
  return settle({ ...answered, saved: { ...EMPTY_FIELDS, ...before.saved, ...changes }, sent });
}

/** The note after the service has heard of the reminder of an earlier state of it. */
export const afterReminding = (note: Note, before: Note): Note =>
  note.reminder?.id === before.reminder?.id ? { ...note, reminderDirty: false, earlierReminders: undefined } : note;

/** A note without differences from the service has nothing to send. */
const settle = (note: Note): Note =>
  isSameData(fieldsOf(note), note.saved)
    ? { ...note, dirty: false, saved: undefined, sent: undefined, refusal: undefined }
    : note;

function pickFields(
  fields: Partial<NoteFields>,
  isWanted: (name: keyof NoteFields, value: unknown) => boolean,
): Partial<NoteFields> {
  const entries = Object.entries(fields) as [keyof NoteFields, unknown][];
  return Object.fromEntries(entries.filter(([name, value]) => isWanted(name, value)));
}
