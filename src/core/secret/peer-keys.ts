/** The public keys of the people one writes to in secret chats. */

import { readPeerRecord } from '../api/people-api';
import { DECRYPTION_FAILED_TEXT, decryptE2eeText, isEncryptedText } from './cipher';

const knownKeys = new Map<string, string>();

/** The person's key; with `force` the one that the service holds now. Nothing when there is none or nobody answers. */
export async function fetchPeerPublicKey(userId: string, force = false): Promise<string | null> {
  const known = knownKeys.get(userId);
  if (known && !force) return known;
  try {
    return await readPeerPublicKey(userId);
  } catch {
    return null;
  }
}

/** The key that the service holds now, nothing when there is none. Fails when nobody answers. */
export async function readPeerPublicKey(userId: string): Promise<string | null> {
  const peer = await readPeerRecord(userId);
  const key = peer.publicKey ?? peer.public_key;
  if (typeof key !== 'string' || !key) return null;
  knownKeys.set(userId, key);
  return key;
}

/** The plain text of what was written in the secret chat with this person, by either side. */
export async function decryptTextFromPeer(text: string, userId: string): Promise<string> {
  if (!isEncryptedText(text)) return text;
  const knownKey = knownKeys.get(userId);
  const key = knownKey ?? (await fetchPeerPublicKey(userId));
  if (!key) return DECRYPTION_FAILED_TEXT;

  const plain = await decryptE2eeText(text, key);
  if (plain !== DECRYPTION_FAILED_TEXT || !knownKey) return plain;
  // The person may have a new key since this page learned the old one.
  const freshKey = await fetchPeerPublicKey(userId, true);
  return freshKey && freshKey !== knownKey ? decryptE2eeText(text, freshKey) : plain;
}
