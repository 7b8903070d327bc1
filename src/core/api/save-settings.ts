/** Saves the user's settings with the service: one at a time and in the order of the calls. */

import { apiClient } from './api-client';
import { socketApiRequest } from './socket-request';
import type { PrivacySettings, Settings } from '../records/user';
import { watchSignedInUser } from '../stores/signed-in-user';
import { asRecord } from '../text/values';

/** Sends changed settings and resolves with all of them; `isOwner` may call the save off when its turn comes. */
export function saveSettings(patch: Partial<Settings>, isOwner: () => boolean = () => true): Promise<Settings> {
  return settingsQueue(isOwner, async () => {
    const { data } = await apiClient.put('/settings', patch);
    return (asRecord(data).settings ?? data) as Settings;
  });
}

export function savePrivacy(patch: Partial<PrivacySettings>): Promise<PrivacySettings> {
  return privacyQueue(
    () => true,
    async () => {
      const { data } = await apiClient.put('/privacy', patch);
      return (asRecord(data).privacy ?? data) as PrivacySettings;
    },
  );
}

/** Changes fields of the user's own record. */
export async function patchOwnProfile(fields: Record<string, unknown>): Promise<void> {
  await socketApiRequest({ method: 'PATCH', path: '/profile', body: fields });
}

const settingsQueue = createQueue();
const privacyQueue = createQueue();

/** Runs saves one after another; whoever has signed in meanwhile never gets the settings of the one before. */
function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(isOwner: () => boolean, save: () => Promise<T>): Promise<T> => {
    const isSameUser = watchSignedInUser();
    const run = async () => {
      if (!isSameUser() || !isOwner()) throw new Error('Settings owner changed');
      return save();
    };
    const result = last.then(run, run);
    last = result;
    return result;
  };
}
