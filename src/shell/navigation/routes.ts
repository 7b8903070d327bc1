import type { NotesOpenTarget } from '../../notes/notes-target';
import { goToPage } from '../../core/page-address';
import { patchShell, readShell, type ShellRoute, type ShellState } from '../shell-state';
import { addressOnScreen, showAddress } from './address';
import { closeChat } from './open-chat';
import { openSavedMessages } from './open-saved';

/** From 768 px on, the list and the chat are shown side by side. */
const isNarrow = (): boolean => window.matchMedia('(max-width: 767px)').matches;

/** Shows another screen in the list pane. "saved" opens the chat with the saved messages. */
export function switchRoute(route: ShellRoute | 'saved'): void {
  if (route === 'saved') void openSavedMessages();
  else showRoute(route);
}

function showRoute(route: ShellRoute, patch: Partial<ShellState> = {}): void {
  if (isNarrow()) closeChat();
  const isLeavingChats = readShell().route === 'chats' && route !== 'chats';
  patchShell({
    route,
    isFromServices: false,
    isSettingsDetailOpen: false,
    messageNavigation: null,
    initialCommentPostId: undefined,
    notesTarget: null,
    profileChat: null,
    ...patch,
  });
  // "Back" must return to the chats, not to each screen that the user has visited since then.
  if (isLeavingChats) goToPage(addressOnScreen());
  else showAddress({ replace: true });
}

/** Opens the notes, or a single note of `target`. */
export function openNotes(target: Partial<NotesOpenTarget> | null): void {
  const { noteId = null, reminderId = null, nonce = Date.now() } = target ?? {};
  showRoute('notes', { notesTarget: noteId || reminderId ? { noteId, reminderId, nonce } : null });
}

/** Opens a screen from the services menu. Leaving the screen returns to that menu. */
export function openFromServices(route: ShellRoute): void {
  switchRoute(route);
  patchShell({ isFromServices: true });
}

/** Returns to the services menu. Returns false if the screen was not opened from there. */
export function returnToOrigin(): boolean {
  if (!readShell().isFromServices) return false;
  closeChat();
  showRoute('chats', { isServicesOpen: true });
  return true;
}

/** Closes a panel that has replaced the chat list. */
export function closeRoutePanel(): void {
  if (!returnToOrigin()) switchRoute('chats');
}
