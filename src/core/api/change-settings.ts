/** Changes settings on screen at once, then with the service. What it refuses goes back to what it was. */

import { emitAppEvent } from '../events';
import type { PrivacySettings, Settings } from '../records/user';
import { useSettingsStore } from '../stores/settings-store';
import { getSignedInUserId, watchSignedInUser } from '../stores/signed-in-user';
import { savePrivacy, saveSettings } from './save-settings';

type Values = Record<string, unknown>;

/**
 * Changes some settings. Of the extended ones only the given keys are sent: a page that has been open for days must not
 * take back what was changed on other devices.
 */
export const changeSettings = (patch: Partial<Settings>): Promise<void> =>
  change(settingsOnScreen, flatten(patch), async () => {
    await saveSettings(patch);
  });

export const changePrivacy = (patch: Partial<PrivacySettings>): Promise<void> =>
  change(privacyOnScreen, patch, async () => {
    await savePrivacy(patch);
  });

interface Screen {
  read: () => Values;
  write: (values: Values) => void;
}

/** Changes that the service has yet to confirm: what it holds until then, and how many are on their way. */
const running = new Map<string, { confirmed: unknown; count: number }>();

async function change(screen: Screen, values: Values, save: () => Promise<void>): Promise<void> {
  const isSameUser = watchSignedInUser();
  const owner = getSignedInUserId();
  const before = screen.read();
  const entries = Object.entries(values).map(([key, value]) => {
    const name = `${owner}:${key}`;
    const entry = running.get(name) ?? { confirmed: before[key], count: 0 };
    entry.count += 1;
    running.set(name, entry);
    return { key, value, name, entry };
  });
  screen.write(values);
  try {
    await save();
    for (const { entry, value } of entries) entry.confirmed = value;
  } catch (error) {
    if (!isSameUser()) return;
    const now = screen.read();
    // One that was changed again meanwhile waits for the answer to that.
    const refused = entries.filter(({ key, value }) => now[key] === value);
    screen.write(Object.fromEntries(refused.map(({ key, entry }) => [key, entry.confirmed])));
    emitAppEvent('chat-setting-refused', { error });
  } finally {
    for (const { name, entry } of entries) {
      entry.count -= 1;
      if (entry.count === 0) running.delete(name);
    }
  }
}

const EXTENDED = 'extendedSettings.';

/** The extended settings beside the others, each under a name of its own. */
function flatten({ extendedSettings, ...settings }: Partial<Settings>): Values {
  const extended = Object.entries(extendedSettings ?? {}).map(([key, value]) => [EXTENDED + key, value]);
  return { ...settings, ...Object.fromEntries(extended) };
}

const settingsOnScreen: Screen = {
  read: () => flatten(useSettingsStore.getState().settings ?? {}),
  write: (values) => {
    const patch: Values = {};
    const extendedSettings: Values = {};
    for (const [key, value] of Object.entries(values)) {
      if (key.startsWith(EXTENDED)) extendedSettings[key.slice(EXTENDED.length)] = value;
      else patch[key] = value;
    }
    useSettingsStore.getState().patchSettings({ ...patch, extendedSettings });
  },
};

const privacyOnScreen: Screen = {
  read: () => ({ ...useSettingsStore.getState().privacy }),
  write: (values) => useSettingsStore.getState().patchPrivacy(values),
};
