/** Saves the user's settings on the service, one after another and in the order of the calls. */

import { apiClient } from './api-client';
import { READ_LATEST, SAVE_LIMIT_MS, saveOver, saves } from './save-over';
import { socketApiRequest } from './socket-request';
import { hurryOnClose } from '../page-closing';
import type { PrivacySettings, Settings } from '../records/user';
import { withRememberedCustomization } from '../stores/customization';
import { askSettings, changedSettings, type SettingsPatch, useSettingsStore } from '../stores/settings-store';
import { getSignedInUserId } from '../stores/signed-in-user';
import { asRecord, isRecord } from '../text/values';

/**
 * Saves changed settings and resolves with all settings. The service takes blocks only whole, so a patch that is a function
 * or has extended settings changes the latest ones. A closing page cannot wait for them, and changes those that it knows.
 * If it knows none, it sends nothing: that would delete the rest of the block.
 */
export const saveSettings = (patch: SettingsPatch): Promise<Settings> =>
  hurryOnClose((closing) => {
    if (typeof patch !== 'function' && !patch.extendedSettings)
      return saves.take(['settings'], () => putSettings(patch));
    const read = () => {
      const latest = loadSettings();
      return Promise.race([latest, closing.then(() => useSettingsStore.getState().settings ?? latest)]);
    };
    return saveOver('settings', read, (settings) => changedSettings(patch, settings), putSettings);
  });

/** Reads the settings again, shows them and resolves with them. The user's changes under way stay on the screen. */
export async function loadSettings(): Promise<Settings> {
  const take = askSettings();
  const { settings } = asRecord((await apiClient.get('/me', READ_LATEST)).data);
  if (!isRecord(settings)) throw new Error('The service has sent no settings');
  take(settings);
  return withRememberedCustomization(settings, getSignedInUserId());
}

export const savePrivacy = (patch: Partial<PrivacySettings>): Promise<PrivacySettings> =>
  saves.take(['privacy'], async () => {
    const reply = await put('/privacy', patch);
    return (reply.privacy ?? reply) as PrivacySettings;
  });

/** Changes fields of the user's own record. */
export async function patchOwnProfile(fields: Record<string, unknown>): Promise<void> {
  await socketApiRequest({ method: 'PATCH', path: '/profile', body: fields });
}

async function putSettings(patch: Partial<Settings>): Promise<Settings> {
  const reply = await put('/settings', patch);
  return (reply.settings ?? reply) as Settings;
}

/** Browsers allow requests to outlive their page only up to 64 KB. */
const LONGEST_KEPT_ALIVE = 16_000;

/** The request also finishes when the user closes the page at once. */
async function put(path: string, patch: object): Promise<Record<string, unknown>> {
  const keepalive = JSON.stringify(patch).length < LONGEST_KEPT_ALIVE;
  return asRecord((await apiClient.put(path, patch, { keepalive, timeout: SAVE_LIMIT_MS })).data);
}
