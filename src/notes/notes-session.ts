import { watchReminders, withdrawReminders } from './note-reminders';
import { NOTES_KEY } from './notes-storage';
import { followOtherPages, isUnread, onNotesChange, useNotesStore } from './notes-store';
import { loadAllNotes, scheduleNotesSync, syncPendingNotes } from './notes-sync';

/**
 * Keeps the notes of a session in step with the service and with other pages, and lets reminders ring. Returns the
 * function that ends it.
 */
export function startNotes(): () => void {
  const handleOnline = () => {
    // A load sends first.
    void (isUnread(useNotesStore.getState()) ? loadAllNotes() : syncPendingNotes());
  };
  const handleVisibility = () => {
    if (document.hidden) void syncPendingNotes();
  };
  const handleStorage = ({ key }: StorageEvent) => {
    if (key === NOTES_KEY) followOtherPages();
  };
  window.addEventListener('online', handleOnline);
  window.addEventListener('storage', handleStorage);
  document.addEventListener('visibilitychange', handleVisibility);
  const stops = [onNotesChange(scheduleNotesSync), watchReminders()];
  // All of them: a reminder may belong to any.
  void loadAllNotes();
  return () => {
    for (const stop of stops) stop();
    window.removeEventListener('online', handleOnline);
    window.removeEventListener('storage', handleStorage);
    document.removeEventListener('visibilitychange', handleVisibility);
  };
}

/** Before the user leaves: what they wrote last is sent, and their reminders go with them. */
export async function leaveNotes(): Promise<void> {
  await Promise.all([withdrawReminders(), syncPendingNotes()]);
}
