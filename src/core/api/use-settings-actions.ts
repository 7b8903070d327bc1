import { useMemo, useState } from 'react';
import { ME_QUERY_KEY, queryClient } from './query-client';
import type { ExtendedSettings, PrivacySettings, Settings } from '../records/user';
import { patchOwnProfile, savePrivacy, saveSettings } from './save-settings';
import { watchSignedInUser } from '../stores/signed-in-user';
import { useSettingsStore } from '../stores/settings-store';

export type SettingsActions = ReturnType<typeof useSettingsActions>;

type KeyboardSettings = NonNullable<Settings['keyboardSettings']>;

/** The user's settings, and actions that change them on screen at once and then with the service. */
export function useSettingsActions() {
  const settings = useSettingsStore((state) => state.settings);
  const privacy = useSettingsStore((state) => state.privacy);
  const [running, setRunning] = useState(0);
  const actions = useMemo(() => createActions((change) => setRunning((count) => count + change)), []);
  return { settings, privacy, isSaving: running > 0, ...actions };
}

let latestPrivacyChange = 0;

function createActions(countRunning: (change: 1 | -1) => void) {
  const run = async (save: () => Promise<unknown>) => {
    countRunning(1);
    try {
      await save();
    } catch (error) {
      // The value stays on screen until the settings are loaded again. Pages that must tell a failure save themselves.
      console.warn('[settings] a change was not saved', error);
    } finally {
      countRunning(-1);
    }
  };

  const updateSetting = (patch: Partial<Settings>) => {
    useSettingsStore.getState().patchSettings(patch);
    void run(() => saveSettings(patch));
  };

  return {
    updateSetting,

    updateExtended: <K extends keyof ExtendedSettings>(key: K, value: ExtendedSettings[K]) => {
      const current = useSettingsStore.getState().settings?.extendedSettings;
      updateSetting({ extendedSettings: { ...current, [key]: value } });
    },

    updateKeyboard: <K extends keyof KeyboardSettings>(key: K, value: KeyboardSettings[K]) => {
      const current = useSettingsStore.getState().settings?.keyboardSettings;
      updateSetting({ keyboardSettings: { escapeToClose: true, upToEdit: true, ...current, [key]: value } });
    },

    updatePrivacy: (patch: Partial<PrivacySettings>) => {
      useSettingsStore.getState().patchPrivacy(patch);
      const change = (latestPrivacyChange += 1);
      const isSameUser = watchSignedInUser();
      void run(async () => {
        const saved = await savePrivacy(patch);
        // An older answer does not know the choices made since.
        if (change === latestPrivacyChange && isSameUser()) useSettingsStore.getState().setPrivacy(saved);
      });
    },

    updateProfile: (fields: Record<string, unknown>) => {
      void run(async () => {
        await patchOwnProfile(fields);
        await queryClient.invalidateQueries({ queryKey: ME_QUERY_KEY });
      });
    },
  };
}
