/** Saves the user's settings on the service, one after another and in the order of the calls. */

import { apiClient } from './api-client';
import { socketApiRequest } from './socket-request';
import type { PrivacySettings, Settings } from '../records/user';
import { watchSignedInUser } from '../stores/signed-in-user';
import { waitForTurn } from '../stores/turns';
import { asRecord } from '../text/values';

/** Saves changed settings and resolves with all settings. Nothing is saved if `isOwner` returns false at its turn. */
export function saveSettings(patch: Partial<Settings>, isOwner: () => boolean = () => true): Promise<Settings> {
  return settingsQueue(isOwner, async () => {
    const data = await put('/settings', patch);
    return (asRecord(data).settings ?? data) as Settings;
  });
}

export function savePrivacy(patch: Partial<PrivacySettings>): Promise<PrivacySettings> {
  return privacyQueue(
    () => true,
    async () => {
      const data = await put('/privacy', patch);
      return (asRecord(data).privacy ?? data) as PrivacySettings;
    },
  );
}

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

const settingsQueue = createQueue();
const privacyQueue = createQueue();

/** Runs saves one after another. A save that has not started is dropped when another user signs in. */
function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(isOwner: () => boolean, save: () => Promise<T>): Promise<T> => {
    const isSameUser = watchSignedInUser();
    const result = waitForTurn([last]).then(() => {
      if (!isSameUser() || !isOwner()) throw new Error('Settings owner changed');
      return save();
    });
    last = result;
    return result;
  };
}
