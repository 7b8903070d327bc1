/** Opens the notes for notifications, reminders and invitations, even after a restart of the app. */

import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';
import { emitAppEvent } from '../core/events';
import { firstOf, isRecord, toTrimmedString } from '../core/text/values';

/** Has the value "notes" when the app has to open the notes after its start. */
export const PENDING_ROUTE_KEY = 'chat-pending-route';
export const PENDING_NOTES_TARGET_KEY = 'chat-pending-notes-target';

/** The note to open, named by its own id or by that of its reminder. */
export interface NotesOpenTarget {
  noteId: string | null;
  reminderId: string | null;
  /** A new number for each request, so that the same note can be requested twice. */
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

/** Opens the notes, now or as soon as the main screen is ready. */
export function requestOpenNotes(target: { noteId?: string; reminderId?: string } = {}): void {
  storeLocalValue(PENDING_ROUTE_KEY, 'notes');
  storeLocalValue(PENDING_NOTES_TARGET_KEY, target.noteId || target.reminderId ? JSON.stringify(target) : null);
  emitAppEvent('open-notes', target);
}
