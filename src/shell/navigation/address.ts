import { goToPage } from '../../core/page-address';
import { useSettingsStore } from '../../core/stores/settings-store';
import { readShell, shownChatId } from '../shell-state';

const chatAddress = (chatId: string): string => `/m/${encodeURIComponent(chatId)}`;

/** The address of what is on screen. */
export function addressOnScreen(): string {
  const shell = readShell();
  const chatId = shownChatId(shell);
  if (chatId) return chatAddress(chatId);
  if (shell.route !== 'settings') return '/m';
  return shell.isSettingsDetailOpen ? `/settings/${useSettingsStore.getState().activeSection}` : '/settings';
}

/** Brings the address in line with the screen. Unless it replaces the one before, "back" returns there. */
export function showAddress({ replace = false } = {}): void {
  const address = addressOnScreen();
  if (address !== location.pathname + location.search) goToPage(address, { replace });
}
