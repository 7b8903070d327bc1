/** This device's key pair for secret chats. The private key never leaves the key store. */

import { deleteIndexedDb, openIndexedDb } from '../../platform/indexed-db';
import { patchOwnProfile } from '../api/save-settings';
import { getSignedInUserId } from '../stores/signed-in-user';
import { base64ToBytes, bytesToBase64 } from '../../platform/base64';

export interface DeviceKeyPair {
  /** The public key as published in the user's profile: SPKI in base64. */
  publicKeyB64: string;
  privateKey: CryptoKey;
}

const DATABASE = 'chat-e2ee';
const STORE = 'keys';
const OWN_KEY = 'self';
const RECORD_VERSION = 2;
const CURVE = { name: 'ECDH', namedCurve: 'P-256' };
const PRIVATE_KEY_USES: KeyUsage[] = ['deriveKey', 'deriveBits'];

/** The stored pair. Null when there is none or the key store cannot be read. */
export async function loadDeviceKeyPair(): Promise<DeviceKeyPair | null> {
  try {
    return await readKeyPair();
  } catch {
    return null; // Without a readable key store, messages are handled as on a device without keys.
  }
}

/** The stored pair, or a new one if there is none. Fails when the store cannot be read, so that no pair is replaced. */
export async function ensureDeviceKeyPair(): Promise<DeviceKeyPair> {
  return (await readKeyPair()) ?? storeFirstKeyPair(await generateKeyPair());
}

/**
 * Replaces the pair. This device can then no longer read messages for the old one. The new key is published first: if
 * that fails, nothing changes.
 */
export async function renewDeviceKeyPair(): Promise<DeviceKeyPair> {
  const pair = await generateKeyPair();
  await publishKey(pair.publicKeyB64);
  try {
    const db = await openKeyDatabase();
    await db.put(STORE, { version: RECORD_VERSION, ...pair }, OWN_KEY);
    return pair;
  } catch (error) {
    // The old pair stays in use, so its public key must be published again.
    await uploadSecretChatPublicKey().catch(() => {});
    throw error;
  }
}

/** Deletes the whole key store, even if it cannot be read, and creates a new one. */
export async function resetKeyStore(): Promise<void> {
  await deleteIndexedDb(DATABASE);
  await uploadSecretChatPublicKey();
}

/** The public keys that this page has published, by user id. */
const publishedKeys = new Map<string, string>();

/** Publishes this device's public key, once for each signed-in user and each key. */
export async function uploadSecretChatPublicKey(): Promise<void> {
  if (getSignedInUserId()) await publishKey((await ensureDeviceKeyPair()).publicKeyB64);
}

async function publishKey(publicKeyB64: string): Promise<void> {
  const userId = getSignedInUserId();
  if (!userId || publishedKeys.get(userId) === publicKeyB64) return;
  await patchOwnProfile({ publicKey: publicKeyB64 });
  publishedKeys.set(userId, publicKeyB64);
}

const openKeyDatabase = () => openIndexedDb(DATABASE, 1, [STORE]);

async function readKeyPair(): Promise<DeviceKeyPair | null> {
  const db = await openKeyDatabase();
  const record = (await db.get(STORE, OWN_KEY)) as StoredKeys | undefined;
  const pair = usableKeyPair(record);
  if (pair || !record?.publicKeyB64 || typeof record.privateKeyB64 !== 'string') return pair;

  // Older versions kept the private key as text.
  const privateKey = await importPrivateKey(base64ToBytes(record.privateKeyB64));
  const converted = { publicKeyB64: record.publicKeyB64, privateKey };
  await db.put(STORE, { version: RECORD_VERSION, ...converted }, OWN_KEY);
  return converted;
}

/** Two tabs may create a pair at the same moment. Both then use the one that was stored first. */
async function storeFirstKeyPair(pair: DeviceKeyPair): Promise<DeviceKeyPair> {
  const db = await openKeyDatabase();
  const transaction = db.transaction(STORE, 'readwrite');
  const present = usableKeyPair((await transaction.store.get(OWN_KEY)) as StoredKeys | undefined);
  if (!present) await transaction.store.put({ version: RECORD_VERSION, ...pair }, OWN_KEY);
  await transaction.done;
  return present ?? pair;
}

interface StoredKeys {
  publicKeyB64?: string;
  privateKey?: unknown;
  privateKeyB64?: unknown;
}

function usableKeyPair(record: StoredKeys | undefined): DeviceKeyPair | null {
  if (!record?.publicKeyB64 || !(record.privateKey instanceof CryptoKey)) return null;
  return { publicKeyB64: record.publicKeyB64, privateKey: record.privateKey };
}

async function generateKeyPair(): Promise<DeviceKeyPair> {
  const pair = await crypto.subtle.generateKey(CURVE, true, PRIVATE_KEY_USES);
  const [publicKey, privateKey] = await Promise.all([
    crypto.subtle.exportKey('spki', pair.publicKey),
    crypto.subtle.exportKey('pkcs8', pair.privateKey),
  ]);
  return {
    publicKeyB64: bytesToBase64(new Uint8Array(publicKey)),
    privateKey: await importPrivateKey(new Uint8Array(privateKey)),
  };
}

/** The key object can derive shared keys, but the key cannot be exported from it. */
const importPrivateKey = (pkcs8: Uint8Array<ArrayBuffer>): Promise<CryptoKey> =>
  crypto.subtle.importKey('pkcs8', pkcs8, CURVE, false, PRIVATE_KEY_USES);
