/** What "back" closes: the phone's button, the browser's button, and Escape in the settings. */

import { ignoreHistorySteps, readHistorySteps, undoHistorySteps } from '../../core/page-address';
import { onAppEvent } from '../../core/events';
import { hasBackHandler, runTopBackHandler } from '../../platform/back-handlers';
import { patchShell, readShell, shownChatId } from '../shell-state';
import { showAddress } from './address';
import { backFromChat } from './open-chat';
import { returnToOrigin, switchRoute } from './routes';
import { closeSettingsSection, leaveSettings } from './settings-section';

/** Closes what lies over the screen; false when nothing does. */
function closeOverlay(): boolean {
  if (runTopBackHandler()) return true;
  if (!readShell().profileChat) return false;
  patchShell({ profileChat: null });
  return true;
}

/** Leaves the screen for the one below it; false on the chat list, where there is none. */
function leaveScreen(): boolean {
  const shell = readShell();
  if (shell.isSettingsDetailOpen) closeSettingsSection();
  else if (shownChatId(shell)) backFromChat();
  else if (returnToOrigin()) return true;
  else if (shell.route !== 'chats') switchRoute('chats');
  else return false;
  return true;
}

/** Follows the back buttons. An unused press of the phone's button leaves the app. */
export function watchBackButtons(): () => void {
  readHistorySteps();
  const handlePopState = () => {
    const { route } = readShell();
    const steps = readHistorySteps();
    const isBack = steps < 0;
    const hasClosed = isBack && closeOverlay();
    const hasLeft = isBack && !hasClosed && leaveScreen();
    if (!hasClosed && !hasLeft && !isShellAddress()) return;
    showAddress({ replace: true });
    if (!isBack) return;
    // What lies over a screen has no address of its own: the one just left still belongs to that screen.
    const isStillHere = hasClosed && readShell().route === route;
    if (isStillHere || readShell().isServicesOpen) undoHistorySteps(steps);
    // Nothing was open here any more: the press is meant for what lies below.
    else if (!hasClosed && !hasLeft) history.back();
  };
  // Before the page itself follows the address.
  window.addEventListener('popstate', handlePopState, true);
  const stopPhoneButton = onAppEvent('chat-back', (_detail, event) => {
    if (closeOverlay() || leaveScreen()) event.preventDefault();
  });
  return () => {
    ignoreHistorySteps();
    window.removeEventListener('popstate', handlePopState, true);
    stopPhoneButton();
  };
}

/** Escape in the settings: from a section to the menu, from the menu to the chats. */
export function stepBackInSettings(): boolean {
  const { route, isSettingsDetailOpen } = readShell();
  if (route !== 'settings' || hasBackHandler()) return false;
  if (isSettingsDetailOpen) closeSettingsSection();
  else leaveSettings();
  return true;
}

/** Older entries may name chats that are no longer open; addresses of other pages are left to them. */
const isShellAddress = (): boolean => /^\/(?:m|chats|settings)?(?:\/|$)/.test(location.pathname);
