/** The public keys of the people in secret chats. */

import { readPublicKey } from '../api/people-api';
import { DECRYPTION_FAILED_TEXT, decryptE2eeText, isEncryptedText } from './cipher';
import { readPeerKeys, rememberPeerKey } from './key-store';

/** The person's newest known key, or the published one. Null when there is no key or the request fails. */
export async function fetchPeerPublicKey(userId: string): Promise<string | null> {
  const [newest] = await readKnownKeys(userId);
  return newest ?? readPeerPublicKey(userId).catch(() => null);
}

/** Reads the person's key from the service. Null when there is none. Throws when the request fails. */
export async function readPeerPublicKey(userId: string): Promise<string | null> {
  const key = await readPublicKey(userId);
  if (key) {
    await rememberPeerKey(userId, key).catch(() => {
      // The key still works now. Only after the person's next key, this device cannot read what is written now.
    });
  }
  return key;
}

/**
 * Decrypts a text from the secret chat with this person, whoever of the two wrote it. The person may have another key
 * since, or write from several devices.
 */
export async function decryptTextFromPeer(text: string, userId: string): Promise<string> {
  if (!isEncryptedText(text)) return text;
  const known = await readKnownKeys(userId);
  const plain = await decryptE2eeText(text, known);
  if (plain !== DECRYPTION_FAILED_TEXT) return plain;
  const published = await readPeerPublicKey(userId).catch(() => null);
  return published && !known.includes(published) ? decryptE2eeText(text, [published]) : plain;
}

const readKnownKeys = (userId: string): Promise<string[]> => readPeerKeys(userId).catch(() => []);
