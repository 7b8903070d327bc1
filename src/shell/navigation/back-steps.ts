/** The steps of "back": the phone's button, the browser's button, and Escape in the settings. */

import { ignoreHistorySteps, readHistorySteps, undoHistorySteps } from '../../core/page-address';
import { onAppEvent } from '../../core/events';
import { areKeysForOpening, endOpening } from '../../core/opening';
import { hasBackHandler, runTopBackHandler } from '../../platform/browser/back-handlers';
import { patchShell, readShell, shownChatId } from '../shell-state';
import { showAddress } from './address';
import { backFromChat } from './open-chat';
import { returnToOrigin, switchRoute } from './routes';
import { closeSettingsSection, leaveSettings } from './settings-section';

/** Closes the top layer above the screen. Returns false if there is none. */
function closeOverlay(): boolean {
  // Whoever goes back while something still opens has changed their mind about that, and not about the screen below.
  const isOpening = areKeysForOpening();
  endOpening();
  if (runTopBackHandler() || isOpening) return true;
  if (!readShell().profileChat) return false;
  patchShell({ profileChat: null });
  return true;
}

/** Returns to the previous screen. Returns false on the chat list, which has none. */
function leaveScreen(): boolean {
  const shell = readShell();
  if (shell.isSettingsDetailOpen) closeSettingsSection();
  else if (shownChatId(shell)) backFromChat();
  else if (returnToOrigin()) return true;
  else if (shell.route !== 'chats') switchRoute('chats');
  else return false;
  return true;
}

/** Handles the back buttons. If nothing can be closed, the phone's button leaves the app. */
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
    // Layers above a screen have no address. Closing one must therefore not change the address.
    // Nor does a section that waits for the user's answer.
    const isStillHere = (hasClosed || readShell().isSettingsDetailOpen) && readShell().route === route;
    if (isStillHere || readShell().isServicesOpen) undoHistorySteps(steps);
    // Nothing was open here, so "back" must go to the entry before.
    else if (!hasClosed && !hasLeft) history.back();
  };
  // Must run before the page itself follows the address.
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

/** Escape in the settings leads from a section to the menu, and from the menu to the chats. */
export function stepBackInSettings(): boolean {
  const { route, isSettingsDetailOpen } = readShell();
  if (route !== 'settings' || hasBackHandler()) return false;
  if (isSettingsDetailOpen) closeSettingsSection();
  else leaveSettings();
  return true;
}

/** Whether the address belongs to the main screen. Other pages handle their own addresses. */
const isShellAddress = (): boolean => /^\/(?:m|chats|settings)?(?:\/|$)/.test(location.pathname);
