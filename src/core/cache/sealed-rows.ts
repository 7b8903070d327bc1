/** Seals what the phone's database holds, under a key that only the phone's secure store knows. */

import { loadSecureStorage } from '../../platform/secure-store';
import { base64ToBytes, bytesToBase64 } from '../text/base64';

const KEY_NAME = 'chat-native-sqlite-cache-key-v1';
const KEY_BYTES = 32;
const IV_BYTES = 12;
const PREFIX = 'enc:v1:';

let sealingKey: Promise<CryptoKey> | undefined;

/** Fails without a key: nothing is ever written in the clear. */
export async function sealRow(record: unknown): Promise<string> {
  const key = await loadKey();
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES));
  const text = new TextEncoder().encode(JSON.stringify(record));
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, text);
  return `${PREFIX}${bytesToBase64(iv)}:${bytesToBase64(new Uint8Array(sealed))}`;
}

export interface UnsealedRow<T> {
  /** Nothing when the row is damaged or was sealed under a lost key. */
  record: T | null;
  /** Written in the clear by an older version. */
  isLegacy: boolean;
}

export async function unsealRow<T>(data: string): Promise<UnsealedRow<T>> {
  const isLegacy = !data.startsWith(PREFIX);
  try {
    const text = isLegacy ? data : await unseal(data.slice(PREFIX.length));
    return { record: JSON.parse(text) as T, isLegacy };
  } catch {
    return { record: null, isLegacy }; // One unreadable row must not take the others with it.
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
    sealingKey = undefined; // A phone may keep its secrets shut for a while, as it does until it is first unlocked.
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
