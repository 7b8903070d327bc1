import { handOverNotes } from './hand-over-notes';
import { takeBackNotes } from './left-notes';
import { watchReminders, withdrawReminders } from './note-reminders';
import { NOTES_KEY } from './notes-storage';
import { followOtherPages, hasUnsentChanges, isUnread, onNotesChange, useNotesStore } from './notes-store';
import { loadAllNotes, scheduleNotesSync, syncPendingNotes } from './notes-sync';

const RETRY_EVERY_MS = 10_000;

/**
 * Synchronises the notes with the service and with other pages, and rings reminders. Returns the function that stops
 * this.
 */
export function startNotes(): () => void {
  const handleOnline = () => {
    // Loading also sends the changes first.
    void (isUnread(useNotesStore.getState()) ? loadAllNotes() : syncPendingNotes());
  };
  const handleVisibility = () => {
    if (document.hidden) void syncPendingNotes();
  };
  const handleStorage = ({ key }: StorageEvent) => {
    if (key === NOTES_KEY) followOtherPages();
  };
  // Sending may have failed, here or on a page that has closed since.
  const retry = setInterval(() => {
    if (hasUnsentChanges(useNotesStore.getState())) void syncPendingNotes();
  }, RETRY_EVERY_MS);
  window.addEventListener('online', handleOnline);
  window.addEventListener('storage', handleStorage);
  window.addEventListener('pagehide', handOverNotes);
  document.addEventListener('visibilitychange', handleVisibility);
  const stops = [onNotesChange(scheduleNotesSync), watchReminders()];
  // Loads all pages, because a reminder can belong to any note.
  void takeBackNotes().then(() => loadAllNotes());
  return () => {
    for (const stop of stops) stop();
    clearInterval(retry);
    window.removeEventListener('online', handleOnline);
    window.removeEventListener('storage', handleStorage);
    window.removeEventListener('pagehide', handOverNotes);
    document.removeEventListener('visibilitychange', handleVisibility);
  };
}

export { sealLeftNotes } from './left-notes';

/** Before signing out, sends the last changes and withdraws the reminders. */
export async function leaveNotes(): Promise<() => void> {
  const [setReminders] = await Promise.all([withdrawReminders(), syncPendingNotes()]);
  return setReminders;
}
