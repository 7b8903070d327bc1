/** Saves the user's settings with the service: one at a time and in the order of the calls. */

import { apiClient } from './api-client';
import { socketApiRequest } from './socket-request';
import type { PrivacySettings, Settings } from '../records/user';
import { watchSignedInUser } from '../stores/signed-in-user';
import { asRecord } from '../text/values';

/** Sends changed settings and resolves with all of them; `isOwner` may call the save off when its turn comes. */
export function saveSettings(patch: Partial<Settings>, isOwner: () => boolean = () => true): Promise<Settings> {
  return settingsQueue(isOwner, async (keepalive) => {
    const { data } = await apiClient.put('/settings', patch, { keepalive });
    return (asRecord(data).settings ?? data) as Settings;
  });
}

export function savePrivacy(patch: Partial<PrivacySettings>): Promise<PrivacySettings> {
  return privacyQueue(
    () => true,
    async (keepalive) => {
      const { data } = await apiClient.put('/privacy', patch, { keepalive });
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

type Save<T> = (isPageEnding: boolean) => Promise<T>;

/** Runs saves one after another; whoever has signed in meanwhile never gets the settings of the one before. */
function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(isOwner: () => boolean, save: Save<T>): Promise<T> => {
    const isSameUser = watchSignedInUser();
    const result = waitFor(last).then((isPageEnding) => {
      if (!isSameUser() || !isOwner()) throw new Error('Settings owner changed');
      return save(isPageEnding);
    });
    last = result;
    return result;
  };
}

/** Until the save before has ended, or else the page: what would wait any longer is lost. */
function waitFor(last: Promise<unknown>): Promise<boolean> {
  return new Promise((resolve) => {
    const handlePageHide = () => resolve(true);
    const handleEnd = () => {
      window.removeEventListener('pagehide', handlePageHide);
      resolve(false);
    };
    window.addEventListener('pagehide', handlePageHide);
    last.then(handleEnd, handleEnd);
  });
}
