/** Names and passwords for proxies. A phone keeps them in its secure store, a browser only in memory. */

import { isNativeApp } from '../../platform/app-kind';
import { loadSecureStorage, type SecureStorage } from '../../platform/phone/secure-store';

export interface ProxyCredentials {
  username?: string;
  password?: string;
  secret?: string;
}

type WithId = { id: string } & ProxyCredentials;

const known = new Map<string, ProxyCredentials>();

export function rememberCredentials({ id, username, password, secret }: WithId): void {
  if (!username && !password && !secret) return;
  const credentials = { username: username || undefined, password: password || undefined, secret: secret || undefined };
  known.set(id, credentials);
  changeSecureStore((storage) => storage.set(keyOf(id), JSON.stringify(credentials)));
}

export function forgetCredentials(id: string): void {
  known.delete(id);
  changeSecureStore((storage) => storage.remove(keyOf(id)));
}

/** The proxy with its name and password, if this device knows them. */
export async function withProxyCredentials<T extends WithId>(proxy: T): Promise<T> {
  const credentials = known.get(proxy.id) ?? (await readStored(proxy.id));
  return { ...proxy, ...credentials };
}

export function withoutCredentials<T extends ProxyCredentials>(proxy: T): Omit<T, keyof ProxyCredentials> {
  const { username: _username, password: _password, secret: _secret, ...rest } = proxy;
  return rest;
}

const keyOf = (id: string) => `chat-proxy-secret:${id}`;

async function readStored(id: string): Promise<ProxyCredentials | null> {
  if (!isNativeApp()) return null;
  try {
    const storage = await loadSecureStorage();
    const credentials = JSON.parse((await storage.get(keyOf(id))) ?? 'null') as ProxyCredentials | null;
    if (credentials) known.set(id, credentials);
    return credentials;
  } catch {
    return null; // Without credentials, the proxy is tried anyway.
  }
}

/** In a browser, every script of the page could read the stored credentials. */
function changeSecureStore(change: (storage: SecureStorage) => Promise<void>): void {
  if (!isNativeApp()) return;
  loadSecureStorage()
    .then(change)
    .catch((error: unknown) => console.warn('[proxies] credentials last as long as the page', error));
}
