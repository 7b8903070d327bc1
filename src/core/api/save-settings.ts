/** Saves the user's settings on the service, one after another and in the order of the calls. */

import { apiClient } from './api-client';
import { socketApiRequest } from './socket-request';
import type { PrivacySettings, Settings } from '../records/user';
import { createTurns } from '../stores/turns';
import { asRecord } from '../text/values';

const turns = createTurns();

/** Saves changed settings and resolves with all settings. */
export const saveSettings = (patch: Partial<Settings>): Promise<Settings> =>
  turns.take(['settings'], async () => {
    const data = await put('/settings', patch);
    return (asRecord(data).settings ?? data) as Settings;
  });

export const savePrivacy = (patch: Partial<PrivacySettings>): Promise<PrivacySettings> =>
  turns.take(['privacy'], async () => {
    const data = await put('/privacy', patch);
    return (asRecord(data).privacy ?? data) as PrivacySettings;
  });

/** Changes fields of the user's own record. */
export async function patchOwnProfile(fields: Record<string, unknown>): Promise<void> {
  await socketApiRequest({ method: 'PATCH', path: '/profile', body: fields });
}

/** Browsers allow requests to outlive their page only up to 64 KB. */
const LONGEST_KEPT_ALIVE = 16_000;

/** The request also finishes when the user closes the page at once. */
async function put(path: string, patch: object): Promise<unknown> {
  const keepalive = JSON.stringify(patch).length < LONGEST_KEPT_ALIVE;
  return (await apiClient.put(path, patch, { keepalive })).data;
}
