import { isRecent } from '../../core/is-recent';
import type { Note } from './note-records';
import { fetchNotes, fetchNotesPage } from './notes-api';

const SLOW_ANSWER_MS = 700;

/**
 * Loads the latest state of notes that will be changed or deleted one after another. Returns the function that gives a
 * note right before its request: what others save in between is lost. The result is null when the service has lost it,
 * or when it has not changed since `since`.
 */
export async function loadLatestNotes(
  serverIds: readonly string[],
  since?: number,
): Promise<(serverId: string) => Promise<Note | null>> {
  let askedAt = Date.now();
  const latest = await fetchNotes(serverIds, since);
  return async (serverId) => {
    if (!isRecent(askedAt, SLOW_ANSWER_MS)) {
      askedAt = Date.now();
      // A note that has changed since then is on the first page.
      for (const note of (await fetchNotesPage(null)).notes) latest.set(note.id, note);
    }
    return latest.get(serverId) ?? null;
  };
}
