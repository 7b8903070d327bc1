import type { NotesOpenTarget } from '../../notes/notes-target';
import { goToPage } from '../../core/page-address';
import { patchShell, readShell, type ShellRoute, type ShellState } from '../shell-state';
import { addressOnScreen, showAddress } from './address';
import { closeChat } from './open-chat';
import { openSavedMessages } from './open-saved';

/** The list and the chat stand beside each other from 768 px on. */
const isNarrow = (): boolean => window.matchMedia('(max-width: 767px)').matches;

/** Shows another screen in the list pane; "saved" opens the chat with the saved messages. */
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
  // "Back" returns to the chats; among the other screens it would only retrace clicks.
  if (isLeavingChats) goToPage(addressOnScreen());
  else showAddress({ replace: true });
}

/** Opens the notes, at one of them if asked. */
export function openNotes(target: Partial<NotesOpenTarget> | null): void {
  const { noteId = null, reminderId = null, nonce = Date.now() } = target ?? {};
  showRoute('notes', { notesTarget: noteId || reminderId ? { noteId, reminderId, nonce } : null });
}

/** Opens a screen that was chosen in the services menu, and leads back there. */
export function openFromServices(route: ShellRoute): void {
  switchRoute(route);
  patchShell({ isFromServices: true });
}

/** Returns to the services menu; false when the screen was not opened from there. */
export function returnToOrigin(): boolean {
  if (!readShell().isFromServices) return false;
  closeChat();
  showRoute('chats', { isServicesOpen: true });
  return true;
}

/** Closes a panel that takes the place of the chat list. */
export function closeRoutePanel(): void {
  if (!returnToOrigin()) switchRoute('chats');
}
