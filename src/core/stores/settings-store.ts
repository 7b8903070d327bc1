import { create } from 'zustand';
import type { PrivacySettings, Settings } from '../records/user';
import { isSameData } from '../text/same-data';
import { type Change, createChanges } from './changes';
import { withRememberedCustomization } from './customization';
import { getSignedInUserId } from './signed-in-user';

interface SettingsState {
  /** The settings section on screen. */
  activeSection: string;
  /** The user's settings as the service keeps them; null until they are loaded. */
  settings: Settings | null;
  privacy: PrivacySettings | null;

  setSection: (section: string) => void;
  /** Takes the settings that the service sent. What was changed after they were asked for stays. */
  setSettings: (settings: Settings | null, askedAt?: number) => void;
  setPrivacy: (privacy: PrivacySettings | null, askedAt?: number) => void;
  /** Takes over what the service has changed already, of the extended settings the given keys. */
  patchSettings: (patch: Partial<Settings>) => void;
}

export const useSettingsStore = create<SettingsState>()((set, get) => ({
  activeSection: 'account',
  settings: null,
  privacy: null,

  setSection: (activeSection) => set({ activeSection }),
  setSettings: (settings, askedAt = Infinity) => {
    // Some services keep the folders elsewhere.
    const whole = settings && { chatFolders: get().settings?.chatFolders, ...settings };
    showSettings(settingsChanges.over(settingsChanges.since(askedAt, whole)));
  },
  setPrivacy: (privacy, askedAt = Infinity) => showPrivacy(privacyChanges.over(privacyChanges.since(askedAt, privacy))),
  patchSettings: (patch) => settingsChanges.confirm(withSettings(patch)),
}));

const showSettings = (settings: Settings | null) => {
  const shown = settings && withRememberedCustomization(settings, getSignedInUserId());
  // They are asked for every few minutes, and nearly always the same.
  if (!isSameData(shown, useSettingsStore.getState().settings)) useSettingsStore.setState({ settings: shown });
};

const showPrivacy = (privacy: PrivacySettings | null) => useSettingsStore.setState({ privacy });

/** The user's changes to the settings; `changeSettings` makes them. */
export const settingsChanges = createChanges({
  read: () => useSettingsStore.getState().settings,
  show: showSettings,
});

export const privacyChanges = createChanges({
  read: () => useSettingsStore.getState().privacy,
  show: showPrivacy,
});

/** Sets some settings, of the extended ones the given keys. Before the settings are there, it changes nothing. */
export const withSettings =
  (patch: Partial<Settings>): Change<Settings | null> =>
  (settings) =>
    settings && {
      ...settings,
      ...patch,
      extendedSettings: { ...settings.extendedSettings, ...patch.extendedSettings },
    };
