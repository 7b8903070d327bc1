/** Deletes data that the app keeps on this device. */

import { clearAllDrafts } from '../../composer/drafts-store';
import { clearAuthToken, removeStoredAccount } from '../../core/account/auth-token';
import { listStoredAccounts } from '../../core/account/stored-accounts';
import { clearAllMessageCache, clearChatCache } from '../../core/cache/chat-cache';
import { chatListDbName } from '../../core/cache/chat-cache-browser';
import { SEAL_DATABASE } from '../../core/cache/device-seal';
import { clearMediaCache } from '../../core/cache/media-cache';
import { leaveSession } from '../../core/connection/force-logout';
import { endPage } from '../../core/connection/leave-page';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { STATE_CACHE } from '../../notifications/push-content/worker-protocol';
import { hasCacheStorage } from '../../platform/browser/cache-storage';
import { deleteIndexedDb } from '../../platform/browser/indexed-db';
import { clearPreferences } from '../../platform/phone/preferences';
import { STICKER_CACHE } from '../../stickers/cache/browser-stickers';
import { clearStickerCache } from '../../stickers/cache/sticker-cache';
import { terminateOwnSession } from '../devices/sessions-api';
import { listDatabases } from './storage-stats';

/**
 * Caches that stay: installed stickers have their own page, and the push worker needs to know whose messages it may
 * show.
 */
const SPARED_CACHES = [STICKER_CACHE, STATE_CACHE];

/** The databases of the app and of the push vendor's client. Some browsers cannot list them. */
const DATABASES = [
  'chat-main',
  'chat-e2ee',
  SEAL_DATABASE,
  'talchat-local-messages',
  'talchat-upload-files',
  'firebase-messaging-database',
  'firebase-installations-database',
  'firebaseLocalStorageDb',
  'keyval-store',
];

/** Deletes all drafts, and everything that can be loaded again. A failed step does not stop the others. */
export async function clearCacheAndDrafts(): Promise<void> {
  clearAllDrafts();
  await Promise.allSettled([
    clearChatCache(),
    clearAllMessageCache(),
    deleteCaches((name) => !SPARED_CACHES.includes(name)),
  ]);
}

/** Deletes the local copies of media and stickers. They are loaded again when needed. */
export async function clearMediaCopies(): Promise<void> {
  await Promise.allSettled([clearMediaCache(), clearStickerCache()]);
}

/**
 * Signs out and deletes everything, as if the app had never been started here. `goOn` then gets the names of what could
 * not be deleted, as texts for the user.
 */
export async function wipeAllLocalData(goOn: (left: readonly string[]) => Promise<void>): Promise<void> {
  const left: string[] = [];
  const attempt = async (name: string, step: () => unknown) => {
    try {
      await step();
    } catch (error) {
      console.warn('[storage] not deleted:', name, error);
      left.push(name);
    }
  };
  const accountId = getSignedInUserId();
  const accountIds = [...listStoredAccounts().map(({ id }) => id), ...(accountId ? [accountId] : [])];

  await leaveSession({
    reason: 'device_wiped',
    // Only the service can end a browser's session.
    end: () => attempt('вход в аккаунт на сервере', terminateOwnSession),
    goOn: async () => {
      await endPage();
      for (const { id } of listStoredAccounts()) await attempt(`аккаунт ${id}`, () => removeStoredAccount(id));
      await Promise.all([
        ...accountIds.map((id) => clearChatCache(id)),
        clearAllMessageCache(),
        attempt('медиа', clearMediaCache),
        attempt('стикеры', clearStickerCache),
        clearAuthToken({ allAccounts: true }),
      ]);
      await attempt('настройки приложения', clearPreferences);
      const databases = new Set([...((await listDatabases()) ?? []), ...DATABASES, ...accountIds.map(chatListDbName)]);
      await Promise.all(Array.from(databases, (name) => attempt(`база ${name}`, () => deleteIndexedDb(name))));
      await attempt('кэш браузера', () => deleteCaches(() => true));
      await attempt('локальное хранилище', () => localStorage.clear());
      await attempt('данные вкладки', () => sessionStorage.clear());
      await goOn(left);
    },
  });
}

async function deleteCaches(isWanted: (name: string) => boolean): Promise<void> {
  if (!hasCacheStorage()) return;
  const names = (await caches.keys()).filter(isWanted);
  await Promise.all(names.map((name) => caches.delete(name)));
}
