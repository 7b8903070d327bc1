/**
 * The keys for secret chats on this device. Each person who uses the device has their own, which stay here when they
 * sign out. A private key cannot be read out of its record.
 */

import { base64ToBytes } from '../../platform/browser/base64';
import { deleteIndexedDb, openIndexedDb } from '../../platform/browser/indexed-db';
import { getSignedInUserId } from '../stores/signed-in-user';

export interface DeviceKeyPair {
  /** The public key as published in the user's profile: SPKI in base64. */
  publicKeyB64: string;
  privateKey: CryptoKey;
}

export interface DeviceKeys extends DeviceKeyPair {
  /** Pairs that others may have written for too. This device only reads with them. */
  otherPairs: readonly DeviceKeyPair[];
}

export const CURVE = { name: 'ECDH', namedCurve: 'P-256' };
export const PRIVATE_KEY_USES: KeyUsage[] = ['deriveKey', 'deriveBits'];

const DATABASE = 'chat-e2ee';
const STORE = 'keys';
/** Earlier versions had one pair for everybody who used the device. */
const SHARED_PAIR = 'self';
const SHARED_PAIR_VERSION = 2;

/** The signed-in person's keys on this device. Null when there are none yet. */
export async function readDeviceKeys(): Promise<DeviceKeys | null> {
  const db = await openKeyDatabase();
  return usableKeys((await db.get(STORE, ownerId())) as StoredKeys | undefined);
}

/**
 * Stores the person's first keys. The first person to come keeps the shared pair of earlier versions, because others
 * know it. Everybody else gets the new pair and only reads with the shared one.
 */
export async function storeFirstKeys(pair: DeviceKeyPair): Promise<DeviceKeys> {
  await convertSharedPair();
  const db = await openKeyDatabase();
  const transaction = db.transaction(STORE, 'readwrite');
  const { store } = transaction;
  // Two tabs may do this at the same moment. Both then use what was stored first.
  let keys = usableKeys((await store.get(ownerId())) as StoredKeys | undefined);
  if (!keys) {
    const record = (await store.get(SHARED_PAIR)) as StoredKeys | undefined;
    const shared = usablePair(record);
    const isFree = shared !== null && !record?.ownerId;
    keys = isFree ? { ...shared, otherPairs: [] } : { ...pair, otherPairs: shared ? [shared] : [] };
    await store.put(keys, ownerId());
    if (isFree) await store.put({ ...record, ownerId: ownerId() }, SHARED_PAIR);
  }
  await transaction.done;
  return keys;
}

export async function storeDeviceKeys(keys: DeviceKeys): Promise<void> {
  const db = await openKeyDatabase();
  await db.put(STORE, keys, ownerId());
}

/** All public keys that another person is known to have had, the newest first. */
export async function readPeerKeys(userId: string): Promise<string[]> {
  const db = await openKeyDatabase();
  return ((await db.get(STORE, peerRecord(userId))) as string[] | undefined) ?? [];
}

/** Notes the newest public key of another person. Older messages still need the earlier ones. */
export async function rememberPeerKey(userId: string, publicKey: string): Promise<void> {
  if ((await readPeerKeys(userId))[0] === publicKey) return;
  const db = await openKeyDatabase();
  const transaction = db.transaction(STORE, 'readwrite');
  const known = ((await transaction.store.get(peerRecord(userId))) as string[] | undefined) ?? [];
  await transaction.store.put([publicKey, ...known.filter((key) => key !== publicKey)], peerRecord(userId));
  await transaction.done;
}

export const deleteKeyStore = (): Promise<void> => deleteIndexedDb(DATABASE);

const openKeyDatabase = () => openIndexedDb(DATABASE, 1, [STORE]);

function ownerId(): string {
  const userId = getSignedInUserId();
  if (!userId) throw new Error('Nobody is signed in');
  return userId;
}

const peerRecord = (userId: string): string => `${ownerId()}:${userId}`;

interface StoredKeys {
  publicKeyB64?: string;
  privateKey?: unknown;
  otherPairs?: readonly DeviceKeyPair[];
  /** Only in the shared pair: who has kept it. */
  ownerId?: string;
  /** Only in the shared pair of the oldest versions: the private key as text. */
  privateKeyB64?: unknown;
}

function usablePair(record: StoredKeys | undefined): DeviceKeyPair | null {
  if (!record?.publicKeyB64 || !(record.privateKey instanceof CryptoKey)) return null;
  return { publicKeyB64: record.publicKeyB64, privateKey: record.privateKey };
}

function usableKeys(record: StoredKeys | undefined): DeviceKeys | null {
  const pair = usablePair(record);
  return pair && { ...pair, otherPairs: record?.otherPairs ?? [] };
}

async function convertSharedPair(): Promise<void> {
  const db = await openKeyDatabase();
  const { publicKeyB64, privateKeyB64 } = ((await db.get(STORE, SHARED_PAIR)) ?? {}) as StoredKeys;
  if (!publicKeyB64 || typeof privateKeyB64 !== 'string') return;
  const pkcs8 = base64ToBytes(privateKeyB64);
  const privateKey = await crypto.subtle.importKey('pkcs8', pkcs8, CURVE, false, PRIVATE_KEY_USES);
  await db.put(STORE, { version: SHARED_PAIR_VERSION, publicKeyB64, privateKey }, SHARED_PAIR);
}
