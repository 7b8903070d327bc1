import { onAppEvent } from '../core/events';
import { isRecent } from '../core/is-recent';
import { isPageOver } from '../core/page-end';
import type { LeaveKind } from '../core/session';
import { handOverNotes } from './saving/hand-over-notes';
import { sealLeftNotes, takeBackNotes } from './saving/left-notes';
import { leaveRemindersToPhone, watchReminders, withdrawReminders } from './note-reminders';
import { isUnsent, type Note } from './saving/note-records';
import { NOTES_KEY } from './saving/notes-storage';
import {
  followOtherPages,
  hasUnsentChanges,
  isNothingLoaded,
  onNotesChange,
  useNotesStore,
} from './saving/notes-store';
import { loadAllNotes, scheduleNotesSync, sendAllNotes, syncPendingNotes } from './saving/notes-sync';
import { withdrawStrayReminders } from './stray-reminders';

const RETRY_EVERY_MS = 10_000;

/**
 * Synchronises the notes with the service and with other pages, and rings reminders. Returns the function that stops
 * this.
 */
export function startNotes(): () => void {
  const handleOnline = () => {
    // Loading also sends the changes first.
    void (isNothingLoaded(useNotesStore.getState()) ? loadAllNotes() : syncPendingNotes());
  };
  const handleVisibility = () => {
    if (document.hidden) void syncPendingNotes();
  };
  const handleStorage = ({ key }: StorageEvent) => {
    if (key === NOTES_KEY) followOtherPages();
  };
  // Sending may have failed, here or on a page that has closed since.
  const retry = setInterval(() => {
    const state = useNotesStore.getState();
    if (hasUnsentChanges(state) && !state.notes.some(isBeingWritten)) void syncPendingNotes();
  }, RETRY_EVERY_MS);
  window.addEventListener('storage', handleStorage);
  window.addEventListener('pagehide', handOverNotes);
  document.addEventListener('visibilitychange', handleVisibility);
  const stops = [
    onNotesChange(scheduleNotesSync),
    watchReminders(),
    onAppEvent('chat-app-online', handleOnline),
    onAppEvent('chat-accounts-changed', () => void withdrawStrayReminders()),
  ];
  // Loads all pages, because a reminder can belong to any note.
  void takeBackNotes()
    .then(() => loadAllNotes())
    .then(withdrawStrayReminders);
  return () => {
    for (const stop of stops) stop();
    clearInterval(retry);
    window.removeEventListener('storage', handleStorage);
    window.removeEventListener('pagehide', handOverNotes);
    document.removeEventListener('visibilitychange', handleVisibility);
  };
}

/**
 * The page where the user writes sends the words itself. If another one did, the first would join them to its own like
 * those of another device.
 */
const isBeingWritten = (note: Note): boolean => isUnsent(note) && isRecent(Date.parse(note.updatedAt), RETRY_EVERY_MS);

/** Puts away what a user has left who is not signed in any more. */
export const putAwayNotes = () => Promise.all([sealLeftNotes(), withdrawStrayReminders()]);

/**
 * Before the user leaves, sends the last changes. After signing out no reminder may ring. An account that stays on the
 * phone keeps its reminders.
 */
export async function leaveNotes(kind: LeaveKind): Promise<() => void> {
  const leaveReminders = kind === 'sign-out' ? withdrawReminders : leaveRemindersToPhone;
  const [setReminders] = await Promise.all([leaveReminders(), sendAllNotes()]);
  // The other account's page can find a new note only by the id that the service has just given it.
  if (kind === 'account-switch' && !isPageOver()) await leaveRemindersToPhone();
  return setReminders;
}
