/** What notifications, reminders and invites ask of the notes, over a restart of the app if need be. */

import { readLocalJson, storeLocalValue } from '../platform/local-storage';
import { emitAppEvent } from '../core/events';
import { firstOf, isRecord, toTrimmedString } from '../core/text/values';

/** Holds "notes" when the app shall start there. */
export const PENDING_ROUTE_KEY = 'chat-pending-route';
export const PENDING_NOTES_TARGET_KEY = 'chat-pending-notes-target';

/** A note, or the note of a reminder. */
export interface NotesOpenTarget {
  noteId: string | null;
  reminderId: string | null;
  /** Another number for every request, so that the same note can be asked for twice. */
  nonce: number;
}

export function parseNotesTarget(value: unknown): NotesOpenTarget | null {
  if (!isRecord(value)) return null;
  const noteId = toTrimmedString(firstOf(value, 'noteId', 'note_id')) || null;
  const reminderId = toTrimmedString(firstOf(value, 'reminderId', 'reminder_id')) || null;
  return noteId || reminderId ? { noteId, reminderId, nonce: Date.now() } : null;
}

export const readPendingNotesTarget = (): NotesOpenTarget | null =>
  parseNotesTarget(readLocalJson(PENDING_NOTES_TARGET_KEY));

export function clearPendingNotesTarget(): void {
  storeLocalValue(PENDING_NOTES_TARGET_KEY, null);
}

/** Opens the notes: now where the main screen is up, else as soon as it is. */
export function requestOpenNotes(target: { noteId?: string; reminderId?: string } = {}): void {
  storeLocalValue(PENDING_ROUTE_KEY, 'notes');
  storeLocalValue(PENDING_NOTES_TARGET_KEY, target.noteId || target.reminderId ? JSON.stringify(target) : null);
  emitAppEvent('open-notes', target);
}
