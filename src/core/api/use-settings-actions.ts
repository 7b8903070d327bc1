/*
 * Gives components the current settings together with the actions that change them. Settings and
 * privacy are read from the shared store, while the actions hand each change to the saving
 * functions. Each action passes its save through one wrapper, which counts the saves in progress
 * and logs failures.
 */
import { useMemo, useState } from 'react';
import { type EXTENDED_SWITCHES, KEYBOARD_SWITCHES } from '../records/switches';
import type { ExtendedSettings, PrivacySettings, Settings } from '../records/user';
import { type SettingsPatch, useSettingsStore } from '../stores/settings-store';
import { isSwitchOn } from '../stores/switches';
import { changePrivacy, changeSettings } from './change-settings';
import { ME_QUERY_KEY, queryClient } from './query-client';
import { patchOwnProfile } from './save-settings';

export type SettingsActions = ReturnType<typeof useSettingsActions>;

type KeyboardSettings = NonNullable<Settings['keyboardSettings']>;

/** The user's settings, and actions that change them on screen at once and then on the service. */
export function useSettingsActions() {
  const settings = useSettingsStore((state) => state.settings);
  const privacy = useSettingsStore((state) => state.privacy);
  // A count, not a flag, because saves may overlap: with two running, the first to end leaves 1,
  // and `isSaving` stays true.
  const [running, setRunning] = useState(0);
  // Created once, so the actions keep their identity between renders. The updater form of
  // `setRunning` needs no current count from the closure.
  const actions = useMemo(() => createActions((change) => setRunning((count) => count + change)), []);
  return { settings, privacy, isSaving: running > 0, ...actions };
}

/** The state and the action of the switch for a setting. */
export const switchOf = ({ settings, updateExtended }: SettingsActions, name: keyof typeof EXTENDED_SWITCHES) => ({
  on: isSwitchOn(name, { settings }),
  disabled: !settings,
  onChange: (on: boolean) => updateExtended(name, on),
});

function createActions(countRunning: (change: 1 | -1) => void) {
  // The save has already started when it arrives here. Its failure ends in the log, so actions can
  // drop the promise without an unhandled rejection.
  const run = async (save: Promise<void>) => {
    countRunning(1);
    try {
      await save;
    } catch (error) {
      console.warn('[settings] a change was not saved', error);
    } finally {
      countRunning(-1);
    }
  };

  const updateSetting = (patch: SettingsPatch) => void run(changeSettings(patch));

  return {
    updateSetting,

    updateExtended: <K extends keyof ExtendedSettings>(key: K, value: ExtendedSettings[K]) =>
      updateSetting({ extendedSettings: { [key]: value } }),

    // The patch is a function, so it builds on the settings it is given. Later spreads win:
    // defaults first, then stored values, then the changed key.
    updateKeyboard: <K extends keyof KeyboardSettings>(key: K, value: KeyboardSettings[K]) =>
      updateSetting(({ keyboardSettings }) => ({
        keyboardSettings: { ...KEYBOARD_SWITCHES, ...keyboardSettings, [key]: value },
      })),

    updatePrivacy: (patch: Partial<PrivacySettings>) => void run(changePrivacy(patch)),

    updateProfile: (fields: Record<string, unknown>) => void run(updateProfile(fields)),
  };
}

async function updateProfile(fields: Record<string, unknown>): Promise<void> {
  await patchOwnProfile(fields);
  // Reached only if the profile was saved. The wait belongs to the same save, so `isSaving` covers
  // it too.
  await queryClient.invalidateQueries({ queryKey: ME_QUERY_KEY });
}
