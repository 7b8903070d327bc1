import { create } from 'zustand';
import { withRememberedCustomization } from './customization';
import type { PrivacySettings, Settings } from '../records/user';
import { getSignedInUserId } from './signed-in-user';

interface SettingsState {
  /** The settings section on screen. */
  activeSection: string;
  /** The user's settings as the service keeps them; null until they are loaded. */
  settings: Settings | null;
  privacy: PrivacySettings | null;

  setSection: (section: string) => void;
  setSettings: (settings: Settings | null) => void;
  setPrivacy: (privacy: PrivacySettings | null) => void;
  /** Changes some settings here, of the extended ones the given keys; `changeSettings` tells the service too. */
  patchSettings: (patch: Partial<Settings>) => void;
  patchPrivacy: (patch: Partial<PrivacySettings>) => void;
}

export const useSettingsStore = create<SettingsState>()((set) => ({
  activeSection: 'account',
  settings: null,
  privacy: null,

  setSection: (activeSection) => set({ activeSection }),
  setSettings: (settings) => set({ settings: settings && withCustomization(settings) }),
  setPrivacy: (privacy) => set({ privacy }),
  patchSettings: (patch) =>
    set(({ settings }) => {
      const extendedSettings = { ...settings?.extendedSettings, ...patch.extendedSettings };
      return { settings: settings && withCustomization({ ...settings, ...patch, extendedSettings }) };
    }),
  patchPrivacy: (patch) => set(({ privacy }) => ({ privacy: privacy && { ...privacy, ...patch } })),
}));

const withCustomization = (settings: Settings) => withRememberedCustomization(settings, getSignedInUserId());
