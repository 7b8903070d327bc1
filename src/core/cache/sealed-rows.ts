/** Encrypts the rows of the phone's database. Only the phone's secure store knows the key. */

import { loadSecureStorage } from '../../platform/phone/secure-store';
import { base64ToBytes, bytesToBase64 } from '../../platform/browser/base64';

const KEY_NAME = 'chat-native-sqlite-cache-key-v1';
const KEY_BYTES = 32;
const IV_BYTES = 12;
const PREFIX = 'enc:v1:';

let sealingKey: Promise<CryptoKey> | undefined;

/** Fails without a key, so that no row is ever written unencrypted. */
export async function sealRow(record: unknown): Promise<string> {
  const key = await loadKey();
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES));
  const text = new TextEncoder().encode(JSON.stringify(record));
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, text);
  return `${PREFIX}${bytesToBase64(iv)}:${bytesToBase64(new Uint8Array(sealed))}`;
}

interface UnsealedRow<T> {
  /** Null when the row is damaged or its key is lost. */
  record: T | null;
  /** Whether an older version wrote the row unencrypted. */
  isLegacy: boolean;
}

export async function unsealRow<T>(data: string): Promise<UnsealedRow<T>> {
  const isLegacy = !data.startsWith(PREFIX);
  try {
    const text = isLegacy ? data : await unseal(data.slice(PREFIX.length));
    return { record: JSON.parse(text) as T, isLegacy };
  } catch {
    return { record: null, isLegacy }; // One unreadable row must not stop the others from loading.
  }
}

async function unseal(text: string): Promise<string> {
  const [iv = '', sealed = ''] = text.split(':');
  const key = await loadKey();
  const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: base64ToBytes(iv) }, key, base64ToBytes(sealed));
  return new TextDecoder().decode(plain);
}

function loadKey(): Promise<CryptoKey> {
  sealingKey ??= readOrMakeKey().catch((error: unknown) => {
    sealingKey = undefined; // The secure store may be closed until the phone is first unlocked.
    throw error;
  });
  return sealingKey;
}

async function readOrMakeKey(): Promise<CryptoKey> {
  const storage = await loadSecureStorage();
  let text = await storage.get(KEY_NAME);
  if (!text) {
    text = bytesToBase64(crypto.getRandomValues(new Uint8Array(KEY_BYTES)));
    await storage.set(KEY_NAME, text);
  }
  return crypto.subtle.importKey('raw', base64ToBytes(text), 'AES-GCM', false, ['encrypt', 'decrypt']);
}
