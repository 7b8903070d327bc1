/*
 * Chooses between the settings menu and one section by reading two stores: the settings store
 * names the section, the shell store tells whether it is open. Picking, closing and Escape go
 * through navigation functions, so the component keeps no state of its own.
 */
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useSettingsStore } from '../core/stores/settings-store';
import { SettingsNav } from '../settings/SettingsNav';
import { SettingsSectionPage } from '../settings/SettingsSectionPage';
import { useEscapeKey } from '../ui/hooks/use-escape-key';
import { stepBackInSettings } from './navigation/back-steps';
import { openUserProfile } from './navigation/open-profile';
import { switchRoute } from './navigation/routes';
import { closeSettingsSection, openSettings } from './navigation/settings-section';
import { useShellStore } from './shell-state';

/** The settings menu, or the section that was opened from it. */
export function SettingsScreen() {
  const section = useSettingsStore((state) => state.activeSection);
  const isSectionOpen = useShellStore((state) => state.isSettingsDetailOpen);
  useEscapeKey(stepBackInSettings);

  if (!isSectionOpen) return <SettingsNav activeId={section} onPick={openSettings} />;
  // A truthy `manual` changes nothing here; otherwise the choice leads on to the chats.
  return (
    <SettingsSectionPage
      id={section}
      onBack={closeSettingsSection}
      onCustomizationChoice={(manual) => manual || switchRoute('chats')}
      onOpenProfile={openOwnProfile}
    />
  );
}

/**
 * Reads the id at the press, not while rendering.
 */
const openOwnProfile = () => openUserProfile(getSignedInUserId() ?? '');
