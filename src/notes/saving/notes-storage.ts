/** The stored notes: one record for the open pages, and one for each account that is no longer active. */

import { asRecord } from '../../core/text/values';
import { localKeys, readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { mergeStoredNotes, notesSnapshot, type NotesSnapshot, readStoredNotes } from './notes-snapshot';

export const NOTES_KEY = 'talchat-notes-v1';

/** The stored text that this page has last read or written. */
let seenText: string | null = null;

export function loadStoredNotes(): NotesSnapshot {
  seenText = readLocalValue(NOTES_KEY);
  return snapshotOf(parseStored(seenText));
}

/** Merges the changes of other pages into the state. Returns the same object when there are none. */
export function mergeOtherPages<S extends NotesSnapshot>(state: S): S {
  const text = readLocalValue(NOTES_KEY);
  if (text === seenText) return state;
  const [base, theirs] = [parseStored(seenText), parseStored(text)];
  seenText = text;
  if (theirs.ownerUserId === state.ownerUserId) return mergeStoredNotes(state, base, theirs);
  // Another user has signed in on the other page. That user's unsent notes are kept for them.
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

export const dropStoredNotes = (userId: string): boolean => storeLocalValue(ownerKey(userId), null);

/** Stores a text in place of the user's record, which makes room for the text. If that is not enough, the record stays. */
export function replaceStoredNotes(userId: string, key: string, text: string): void {
  const record = readLocalValue(ownerKey(userId));
  dropStoredNotes(userId);
  if (!storeLocalValue(key, text)) storeLocalValue(ownerKey(userId), record);
}

/** The users who have a record of their own on this device. */
export const listNotesOwners = (): string[] => localKeys(ownerKey('')).map((key) => key.slice(ownerKey('').length));

const ownerKey = (userId: string) => `${NOTES_KEY}:${userId}`;

function parseStored(text: string | null) {
  try {
    const { state, version = 0 } = asRecord(JSON.parse(text ?? 'null'));
    // Another version number means a newer format, which this code cannot read.
    return readStoredNotes(typeof version === 'number' && version !== 0 ? null : state);
  } catch {
    return readStoredNotes(null); // Damaged data counts as empty.
  }
}

const snapshotOf = ({
  ownerUserId,
  notes,
  reminders,
  pendingDeletes,
  doubtfulDeletes,
  deletedTexts,
}: NotesSnapshot): NotesSnapshot => ({ ownerUserId, notes, reminders, pendingDeletes, doubtfulDeletes, deletedTexts });
