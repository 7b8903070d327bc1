/**
 * Remembers which notes have changed recently. A page that was requested before a change and arrives after it must not
 * restore the old note.
 */

import { isAppOnline } from '../../core/api/online';
import { type Moment, moment } from '../../core/moment';

const changedAt = new Map<string, Moment>();

/** Call this after something about a note was sent or deleted. */
export function markNoteChanged(serverId: string): void {
  changedAt.set(serverId, moment());
}

const deletedAt = new Map<string, number>();

/** Call this when the user deletes a note. */
export function markNoteDeleted(serverId: string): void {
  // Without a connection, this device has not heard of earlier changes either.
  deletedAt.set(serverId, isAppOnline() ? Date.now() : 0);
}

/** When the first of these notes was deleted. 0 if one was deleted offline, on another page, or at an earlier start. */
export const firstDeletionOf = (serverIds: readonly string[]): number =>
  Math.min(...serverIds.map((id) => deletedAt.get(id) ?? 0));

/** Returns a function that tells whether a note has changed since this call. */
export function watchNoteChanges(): (serverId: string) => boolean {
  const start = moment();
  return (serverId) => (changedAt.get(serverId) ?? 0) > start;
}
