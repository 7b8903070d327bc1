/**
 * Encrypts what has to wait on this device unreadable: drafts of secret chats, and everything that a signed-out user has
 * not sent yet. Scripts can use the key, but nobody can read it out of its store.
 */

import { base64ToBytes, bytesToBase64 } from '../../platform/browser/base64';
import { openIndexedDb } from '../../platform/browser/indexed-db';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { writeWithRoom } from './media-space';

export const SEAL_DATABASE = 'chat-device-seal';
const STORE = 'keys';
const OWN_KEY = 'self';
const CIPHER = 'AES-GCM';
const VECTOR_BYTES = 12;
const PREFIX = 'sealed:v1:';

/** Fails when the browser cannot store a key. Then the content must not be stored at all. */
export async function sealContent(content: BufferSource): Promise<Blob> {
  const key = await loadKey();
  const iv = crypto.getRandomValues(new Uint8Array(VECTOR_BYTES));
  return new Blob([iv, await crypto.subtle.encrypt({ name: CIPHER, iv }, key, content)]);
}

/** Null when the key of the content is lost. Fails when the key store cannot be opened now. */
export async function unsealContent(sealed: Blob): Promise<ArrayBuffer | null> {
  const [key, bytes] = await Promise.all([loadKey(), sealed.arrayBuffer()]);
  const algorithm = { name: CIPHER, iv: new Uint8Array(bytes, 0, VECTOR_BYTES) };
  return crypto.subtle.decrypt(algorithm, key, new Uint8Array(bytes, VECTOR_BYTES)).catch(() => null);
}

export async function sealText(text: string): Promise<string> {
  const sealed = await sealContent(new TextEncoder().encode(text));
  return PREFIX + bytesToBase64(new Uint8Array(await sealed.arrayBuffer()));
}

export async function unsealText(sealed: string): Promise<string | null> {
  const content = await unsealContent(new Blob([base64ToBytes(sealed.slice(PREFIX.length))]));
  return content && new TextDecoder().decode(content);
}

export const isSealedText = (text: string): boolean => text.startsWith(PREFIX);

/** Makes a value in local storage unreadable. Without a key or enough room, the value is deleted. */
export async function sealLocalValue(key: string): Promise<void> {
  const text = readLocalValue(key);
  if (text === null || isSealedText(text)) return;
  const sealed = await sealText(text).catch(() => null);
  // The user may have changed the value meanwhile.
  if (readLocalValue(key) === text && !storeLocalValue(key, sealed)) storeLocalValue(key, null);
}

let loading: Promise<CryptoKey> | undefined;

function loadKey(): Promise<CryptoKey> {
  // Without a key, a full device could not store unsent messages either.
  loading ??= writeWithRoom(readOrMakeKey).catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

/** Two tabs may create a key at the same moment. Both then use the key that was stored first. */
async function readOrMakeKey(): Promise<CryptoKey> {
  const db = await openIndexedDb(SEAL_DATABASE, 1, [STORE]);
  const known: unknown = await db.get(STORE, OWN_KEY);
  if (known instanceof CryptoKey) return known;
  const made = await crypto.subtle.generateKey({ name: CIPHER, length: 256 }, false, ['encrypt', 'decrypt']);
  const transaction = db.transaction(STORE, 'readwrite');
  const present: unknown = await transaction.store.get(OWN_KEY);
  if (!(present instanceof CryptoKey)) await transaction.store.put(made, OWN_KEY);
  await transaction.done;
  return present instanceof CryptoKey ? present : made;
}
