/** The notes in the device's storage: one record for the open pages, and one for each account that has left them. */

import { asRecord } from '../core/text/values';
import { readLocalJson, readLocalValue, storeLocalValue } from '../platform/local-storage';
import { mergeStoredNotes, notesSnapshot, type NotesSnapshot, readStoredNotes } from './notes-snapshot';

export const NOTES_KEY = 'talchat-notes-v1';

/** The stored text that this page has taken in or written last. */
let seenText: string | null = null;

export function loadStoredNotes(): NotesSnapshot {
  seenText = readLocalValue(NOTES_KEY);
  return snapshotOf(parseStored(seenText));
}

/** The state with what other pages have changed; the same state when that is nothing. */
export function mergeOtherPages<S extends NotesSnapshot>(state: S): S {
  const text = readLocalValue(NOTES_KEY);
  if (text === seenText) return state;
  const [base, theirs] = [parseStored(seenText), parseStored(text)];
  seenText = text;
  if (theirs.ownerUserId === state.ownerUserId) return mergeStoredNotes(state, base, theirs);
  // Somebody else has signed in over there: what they have not sent waits for them.
  if (theirs.ownerUserId) storeNotesOfOwner(theirs);
  return state;
}

export function storeNotes(state: NotesSnapshot): void {
  const text = JSON.stringify({ state: notesSnapshot(state), version: 0 });
  if (text !== seenText && storeLocalValue(NOTES_KEY, text)) seenText = text;
}

export const loadNotesOfOwner = (userId: string): NotesSnapshot =>
  snapshotOf(readStoredNotes(readLocalJson(ownerKey(userId))));

export function storeNotesOfOwner(state: NotesSnapshot): void {
  storeLocalValue(ownerKey(state.ownerUserId ?? ''), JSON.stringify(notesSnapshot(state)));
}

const ownerKey = (userId: string) => `${NOTES_KEY}:${userId}`;

function parseStored(text: string | null) {
  try {
    const { state, version = 0 } = asRecord(JSON.parse(text ?? 'null'));
    // Another number belongs to a later form, which this one cannot read.
    return readStoredNotes(typeof version === 'number' && version !== 0 ? null : state);
  } catch {
    return readStoredNotes(null); // Damaged, as if there were none.
  }
}

const snapshotOf = ({
  ownerUserId,
  notes,
  reminders,
  pendingDeletes,
  doubtfulDeletes,
}: NotesSnapshot): NotesSnapshot => ({ ownerUserId, notes, reminders, pendingDeletes, doubtfulDeletes });
