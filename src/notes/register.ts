import { onSignOut } from '../core/session';
import { duringSession } from '../core/session-work';

const loadSession = () => import('./notes-session');

/** Notes are sent, and remind, as long as somebody is signed in, whether or not their screen is open. */
export function registerNotes(): void {
  duringSession(async () => (await loadSession()).startNotes);
  onSignOut(async () => (await loadSession()).leaveNotes());
}
