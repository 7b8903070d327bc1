import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

export interface SecureStorage {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

/**
 * The phone's key store. In a browser, the same calls use local storage, which every script of the page can read. That
 * is acceptable for a salted digest, but never for a session token.
 */
export async function loadSecureStorage(): Promise<SecureStorage> {
  return isNativeApp() ? phoneStorage() : webStorage;
}

async function phoneStorage(): Promise<SecureStorage> {
  const { SecureStore } = await loadShellPlugins();
  return {
    get: async (key) => (await SecureStore.get({ key })).value,
    set: (key, value) => SecureStore.set({ key, value }),
    remove: (key) => SecureStore.remove({ key }),
  };
}

const webKey = (key: string) => `chat-secure:${key}`;

const webStorage: SecureStorage = {
  get: async (key) => localStorage.getItem(webKey(key)),
  set: async (key, value) => localStorage.setItem(webKey(key), value),
  remove: async (key) => localStorage.removeItem(webKey(key)),
};
