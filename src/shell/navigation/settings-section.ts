import { useSettingsStore } from '../../core/stores/settings-store';
import { leavePage } from '../../ui/layers/uncover-panes';
import { patchShell, readShell } from '../shell-state';
import { showAddress } from './address';
import { switchRoute } from './routes';

/** Opens the settings. With `section`, opens that section. */
export function openSettings(section?: string): void {
  if (readShell().route !== 'settings') switchRoute('settings');
  if (!section) return;
  useSettingsStore.getState().setSection(section);
  patchShell({ isSettingsDetailOpen: true });
  showAddress();
}

/** Returns from a section to the settings menu. */
export function closeSettingsSection(): void {
  void leavePage(() => {
    patchShell({ isSettingsDetailOpen: false });
    showAddress();
  });
}

/** Returns from the menu to the chats. */
export function leaveSettings(): void {
  patchShell({ route: 'chats', isSettingsDetailOpen: false });
  showAddress();
}
