import { onAccountReset, onSignOut } from '../core/session';
import { duringSession } from '../core/session-work';

const loadSession = () => import('./notes-session');

/** Sends notes and rings reminders while a user is signed in, even when the notes are not open. */
export function registerNotes(): void {
  duringSession(async () => (await loadSession()).startNotes);
  onSignOut(async (kind) => (await loadSession()).leaveNotes(kind));
  onAccountReset(async () => void (await (await loadSession()).putAwayNotes()));
}
