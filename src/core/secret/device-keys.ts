/** Creates, publishes and renews this device's key pair for secret chats. */

import { bytesToBase64 } from '../../platform/browser/base64';
import { doInTurn } from '../../platform/browser/page-locks';
import { isRefused } from '../api/api-errors';
import { readPublicKey } from '../api/people-api';
import { patchOwnProfile } from '../api/save-settings';
import { nextChance, nextReturn, retryDelay } from '../on-return';
import { getSignedInUserId } from '../stores/signed-in-user';
import {
  CURVE,
  deleteKeyStore,
  type DeviceKeyPair,
  type DeviceKeys,
  PRIVATE_KEY_USES,
  readDeviceKeys,
  storeDeviceKeys,
  storeFirstKeys,
} from './key-store';

/** This device's keys. Null when the key store cannot be used. */
export async function loadDeviceKeyPair(): Promise<DeviceKeys | null> {
  try {
    return await ensureDeviceKeyPair();
  } catch {
    return null; // Without a key store, messages are handled as on a device without keys.
  }
}

/** The stored keys, or new ones if there are none. Fails when the store cannot be read, so that no key is replaced. */
export async function ensureDeviceKeyPair(): Promise<DeviceKeys> {
  return (await readDeviceKeys()) ?? storeFirstKeys(await generateKeyPair());
}

/** Lets a renewal finish, also that of another tab, before the present key is published again. */
const publish = <T>(work: () => Promise<T>): Promise<T> => doInTurn('chat-device-key', work);

/**
 * Replaces the pair. This device can then no longer read messages for the old one. Without an answer of the service the
 * old pair stays in use, but others may already write for the new one, so this device keeps it too.
 */
export const renewDeviceKeyPair = (): Promise<DeviceKeyPair> =>
  publish(async () => {
    const [keys, pair] = await Promise.all([ensureDeviceKeyPair(), generateKeyPair()]);
    await storeDeviceKeys({ ...keys, otherPairs: [pair, ...keys.otherPairs] });
    await patchOwnProfile({ publicKey: pair.publicKeyB64 });
    await storeDeviceKeys({ ...pair, otherPairs: [] });
    return pair;
  });

/**
 * Publishes this device's public key, unless it is the published one. Must be called before every secret message:
 * another device of the same person may have published its key since, and readers learn only the published one.
 */
export const uploadSecretChatPublicKey = (): Promise<void> =>
  publish(async () => {
    const userId = getSignedInUserId();
    if (!userId) return;
    const { publicKeyB64 } = await ensureDeviceKeyPair();
    const published = await readPublicKey(userId).catch(() => null);
    if (published !== publicKeyB64) await patchOwnProfile({ publicKey: publicKeyB64 });
  });

/**
 * Publishes the key as soon as the service takes it. Until then others write for the person's former key, and no device
 * will ever read that.
 */
export async function publishDeviceKey(): Promise<void> {
  for (let failures = 1; ; failures += 1) {
    try {
      return await uploadSecretChatPublicKey();
    } catch (error) {
      await (isRefused(error) ? nextReturn() : nextChance(retryDelay(failures)));
    }
  }
}

/** Deletes the whole key store, even if it cannot be read, and creates a new one. */
export async function resetKeyStore(): Promise<void> {
  await deleteKeyStore();
  await uploadSecretChatPublicKey();
}

async function generateKeyPair(): Promise<DeviceKeyPair> {
  // Only the public key can be exported.
  const { publicKey, privateKey } = await crypto.subtle.generateKey(CURVE, false, PRIVATE_KEY_USES);
  return { publicKeyB64: bytesToBase64(new Uint8Array(await crypto.subtle.exportKey('spki', publicKey))), privateKey };
}
