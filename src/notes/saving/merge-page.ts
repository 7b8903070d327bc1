/** Merges a page of the service's notes into the notes of this device. */

import { isSameData } from '../../core/text/same-data';
import { adoptServerNote, isUnsent, type Note } from './note-records';
import { withChangesOfOthers } from './unsent-changes';

export interface MergeRules {
  /** What happens to a note that is missing on the page. A note that may be on a later page waits behind this page. */
  restOf: (serverId: string) => 'stays' | 'waits' | 'leaves';
  /** Whether a note was sent or deleted on this device after the page was requested. */
  isNewerHere: (serverId: string) => boolean;
  /** The ids, at the service, of notes that are being deleted. */
  deleted: ReadonlySet<string>;
}

/**
 * The notes of this device in their order, followed by the other notes of the page. Unsent changes win over the
 * service's version, but only in the fields that they concern.
 */
export function mergeNotesPage(
  own: readonly Note[],
  page: readonly Note[],
  { restOf, isNewerHere, deleted }: MergeRules,
): Note[] {
  const stored = new Map(page.map((note) => [note.id, note]));
  const merged = new Map<string, Note>();
  const add = (note: Note) => {
    const key = note.serverId ?? note.id;
    if (!merged.has(key)) merged.set(key, note);
  };

  const waiting: Note[] = [];
  for (const note of own) {
    const isNewer = !note.serverId || isNewerHere(note.serverId);
    const isOwn = isNewer || isUnsent(note);
    const copy = isNewer ? undefined : stored.get(note.serverId ?? '');
    if (copy) add(isOwn ? withChangesOfOthers(note, copy) : keepSame(note, adoptServerNote(copy, note.id)));
    else if (isOwn || restOf(note.serverId ?? '') === 'stays') add(note);
    else if (restOf(note.serverId ?? '') === 'waits') waiting.push(note);
  }
  for (const note of page) if (!deleted.has(note.id) && !isNewerHere(note.id)) add(note);
  for (const note of waiting) add(note);
  return [...merged.values()];
}

/** Unchanged notes keep their object, so that their rows are not drawn again. */
const keepSame = (known: Note, read: Note): Note => (isSameData(known, read) ? known : read);
