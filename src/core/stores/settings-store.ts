import { create } from 'zustand';
import type { PrivacySettings, Settings } from '../records/user';
import { isSameData } from '../text/same-data';
import { type Change, createChanges } from './changes';
import { withRememberedCustomization } from './customization';
import { getSignedInUserId } from './signed-in-user';

/**
 * Changed settings. The service takes blocks such as `keyboardSettings` or `customization` only whole, so a change inside
 * a block is a function of the latest settings. It sets values and never toggles them.
 */
export type SettingsPatch = Partial<Settings> | ((settings: Settings) => Partial<Settings>);

interface SettingsState {
  /** The settings section on screen. */
  activeSection: string;
  /** The user's settings on the service, with the changes under way. Null until they are loaded. */
  settings: Settings | null;
  privacy: PrivacySettings | null;

  setSection: (section: string) => void;
  /** Takes what the service has at this moment. For an answer that may be late, call `askSettings` before asking. */
  setSettings: (settings: Settings | null) => void;
  setPrivacy: (privacy: PrivacySettings | null) => void;
  /** Applies changes that the service has already made. Of the extended settings, only the given keys change. */
  patchSettings: (patch: Partial<Settings>) => void;
}

export const useSettingsStore = create<SettingsState>()((set) => ({
  activeSection: 'account',
  settings: null,
  privacy: null,

  setSection: (activeSection) => set({ activeSection }),
  setSettings: (settings) => askSettings()(settings),
  setPrivacy: (privacy) => privacyChanges.ask()(privacy),
  patchSettings: (patch) => settingsChanges.confirm(withSettings(patch)),
}));

const showSettings = (settings: Settings | null) => {
  const shown = settings && withRememberedCustomization(withKnownTheme(settings), getSignedInUserId());
  // The settings are read every few minutes, and are almost always the same.
  if (!isSameData(shown, useSettingsStore.getState().settings)) useSettingsStore.setState({ settings: shown });
};

/** There are no colours for any other theme. */
const withKnownTheme = (settings: Settings): Settings =>
  [undefined, 'light', 'dark'].includes(settings.theme) ? settings : { ...settings, theme: undefined };

const showPrivacy = (privacy: PrivacySettings | null) => useSettingsStore.setState({ privacy });

/** The user's changes to the settings. To make one, call `changeSettings`. */
export const settingsChanges = createChanges({
  read: () => useSettingsStore.getState().settings,
  show: showSettings,
});

export const privacyChanges = createChanges({
  read: () => useSettingsStore.getState().privacy,
  show: showPrivacy,
});

/**
 * Call this when requesting the settings. The returned function takes the answer; newer changes stay, and so does a newer
 * answer.
 */
export function askSettings(): (settings: Settings | null) => void {
  const take = settingsChanges.ask();
  // Some services send the folders separately.
  return (settings) => take(settings && { chatFolders: settingsChanges.accepted()?.chatFolders, ...settings });
}

/** Changes some settings; of the extended settings, only the given keys. Does nothing until the settings are loaded. */
export const withSettings =
  (patch: SettingsPatch): Change<Settings | null> =>
  (settings) =>
    settings && { ...settings, ...changedSettings(patch, settings) };

/** The settings that a patch changes. A patch names single extended settings, but the service takes them only whole. */
export function changedSettings(patch: SettingsPatch, settings: Settings): Partial<Settings> {
  const changed = typeof patch === 'function' ? patch(settings) : patch;
  const extendedSettings = { ...settings.extendedSettings, ...changed.extendedSettings };
  return changed.extendedSettings ? { ...changed, extendedSettings } : changed;
}
