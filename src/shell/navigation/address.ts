import { goToPage } from '../../core/page-address';
import { useSettingsStore } from '../../core/stores/settings-store';
import { readShell, shownChatId } from '../shell-state';

const chatAddress = (chatId: string): string => `/m/${encodeURIComponent(chatId)}`;

/** The address for the current screen. */
export function addressOnScreen(): string {
  const shell = readShell();
  const chatId = shownChatId(shell);
  if (chatId) return chatAddress(chatId);
  if (shell.route !== 'settings') return '/m';
  return shell.isSettingsDetailOpen ? `/settings/${useSettingsStore.getState().activeSection}` : '/settings';
}

/** Changes the address to match the screen. Without `replace`, "back" returns to the previous address. */
export function showAddress({ replace = false } = {}): void {
  const address = addressOnScreen();
  if (address !== location.pathname + location.search) goToPage(address, { replace });
}
