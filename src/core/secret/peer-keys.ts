/** The public keys of the people in secret chats. */

import { readPeerRecord } from '../api/people-api';
import { DECRYPTION_FAILED_TEXT, decryptE2eeText, isEncryptedText } from './cipher';

const knownKeys = new Map<string, string>();

/** The person's key; with `force`, read again from the service. Null when there is no key or the request fails. */
export async function fetchPeerPublicKey(userId: string, force = false): Promise<string | null> {
  const known = knownKeys.get(userId);
  if (known && !force) return known;
  try {
    return await readPeerPublicKey(userId);
  } catch {
    return null;
  }
}

/** Reads the person's key from the service. Null when there is none. Throws when the request fails. */
export async function readPeerPublicKey(userId: string): Promise<string | null> {
  const peer = await readPeerRecord(userId);
  const key = peer.publicKey ?? peer.public_key;
  if (typeof key !== 'string' || !key) return null;
  knownKeys.set(userId, key);
  return key;
}

/** Decrypts a text from the secret chat with this person, whoever of the two wrote it. */
export async function decryptTextFromPeer(text: string, userId: string): Promise<string> {
  if (!isEncryptedText(text)) return text;
  const knownKey = knownKeys.get(userId);
  const key = knownKey ?? (await fetchPeerPublicKey(userId));
  if (!key) return DECRYPTION_FAILED_TEXT;

  const plain = await decryptE2eeText(text, key);
  if (plain !== DECRYPTION_FAILED_TEXT || !knownKey) return plain;
  // The person may have a new key by now.
  const freshKey = await fetchPeerPublicKey(userId, true);
  return freshKey && freshKey !== knownKey ? decryptE2eeText(text, freshKey) : plain;
}
