/** Saves the user's settings on the service, one after another and in the order of the calls. */

import { apiClient } from './api-client';
import { SAVE_LIMIT_MS, saveOver, saves } from './save-over';
import { socketApiRequest } from './socket-request';
import { hurryOnClose } from '../page-closing';
import type { PrivacySettings, Settings } from '../records/user';
import { withRememberedCustomization } from '../stores/customization';
import { askSettings, type SettingsPatch, useSettingsStore } from '../stores/settings-store';
import { getSignedInUserId } from '../stores/signed-in-user';
import { asRecord, isRecord } from '../text/values';

/**
 * Saves changed settings and resolves with all settings. If the patch is a function, the settings are first read again.
 * A closing page cannot wait for that, so it changes the settings that it knows.
 */
export const saveSettings = (patch: SettingsPatch): Promise<Settings> =>
  hurryOnClose((closing) => {
    const known = closing.then(() => useSettingsStore.getState().settings ?? {});
    return typeof patch === 'function'
      ? saveOver('settings', () => Promise.race([loadSettings(), known]), patch, putSettings)
      : saves.take(['settings'], () => putSettings(patch));
  });

/** Reads the settings again, shows them and resolves with them. The user's changes under way stay on the screen. */
export async function loadSettings(): Promise<Settings> {
  const take = askSettings();
  const { settings } = asRecord((await apiClient.get('/me', { timeout: SAVE_LIMIT_MS })).data);
  if (!isRecord(settings)) throw new Error('The service has sent no settings');
  take(settings);
  return withRememberedCustomization(settings, getSignedInUserId());
}

export const savePrivacy = (patch: Partial<PrivacySettings>): Promise<PrivacySettings> =>
  saves.take(['privacy'], async () => {
    const data = await put('/privacy', patch);
    return (asRecord(data).privacy ?? data) as PrivacySettings;
  });

/** Changes fields of the user's own record. */
export async function patchOwnProfile(fields: Record<string, unknown>): Promise<void> {
  await socketApiRequest({ method: 'PATCH', path: '/profile', body: fields });
}

async function putSettings(patch: Partial<Settings>): Promise<Settings> {
  const data = await put('/settings', patch);
  return (asRecord(data).settings ?? data) as Settings;
}

/** Browsers allow requests to outlive their page only up to 64 KB. */
const LONGEST_KEPT_ALIVE = 16_000;

/** The request also finishes when the user closes the page at once. */
async function put(path: string, patch: object): Promise<unknown> {
  const keepalive = JSON.stringify(patch).length < LONGEST_KEPT_ALIVE;
  return (await apiClient.put(path, patch, { keepalive, timeout: SAVE_LIMIT_MS })).data;
}
