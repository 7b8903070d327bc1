/**
 * The text format of secret chats: "E2EE:" and the base64 of a random vector and the AES-GCM output. Both devices
 * derive the same key, so a device can also read the messages it sent itself.
 */

import { base64ToBytes, bytesToBase64 } from '../../platform/browser/base64';
import { loadDeviceKeyPair } from './device-keys';

export const DECRYPTION_FAILED_TEXT =
  '[Decryption failed]: Ключ шифрования не совпадает с ключом шифрования сообщения. Возможно, он утерян или вы пишете с другого устройства.';

const PREFIX = 'E2EE:';
const VECTOR_BYTES = 12;
const FINGERPRINT_BYTES = 12;

export const isEncryptedText = (text: string | undefined): text is string => text?.startsWith(PREFIX) ?? false;

/** Whether the notice stands in place of the message's text. Then nothing may use it as the text. */
export const isUnreadable = ({ text }: { text: string }): boolean => text === DECRYPTION_FAILED_TEXT;

export async function encryptForPeer(text: string, peerPublicKey: string): Promise<string> {
  const own = await loadDeviceKeyPair();
  if (!own) throw new Error('No local key pair');
  const key = await deriveSharedKey(own.privateKey, peerPublicKey);
  const iv = crypto.getRandomValues(new Uint8Array(VECTOR_BYTES));
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text));

  const payload = new Uint8Array(VECTOR_BYTES + sealed.byteLength);
  payload.set(iv);
  payload.set(new Uint8Array(sealed), VECTOR_BYTES);
  return PREFIX + bytesToBase64(payload);
}

/**
 * Decrypts a text with the first keys of both devices that fit, or returns a notice if none does. Text that is not
 * encrypted comes back unchanged.
 */
export async function decryptE2eeText(text: string, peerPublicKeys: readonly string[]): Promise<string> {
  if (!isEncryptedText(text)) return text;
  const own = await loadDeviceKeyPair();
  for (const { privateKey } of own ? [own, ...own.otherPairs] : []) {
    for (const peerPublicKey of peerPublicKeys) {
      const plain = await decryptWith(privateKey, peerPublicKey, text).catch(() => null);
      if (plain !== null) return plain;
    }
  }
  return DECRYPTION_FAILED_TEXT;
}

async function decryptWith(privateKey: CryptoKey, peerPublicKey: string, text: string): Promise<string> {
  const key = await deriveSharedKey(privateKey, peerPublicKey);
  const payload = base64ToBytes(text.slice(PREFIX.length));
  const iv = payload.subarray(0, VECTOR_BYTES);
  const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, payload.subarray(VECTOR_BYTES));
  return new TextDecoder().decode(plain);
}

/** The key of a conversation: the shared secret of both devices, without a further derivation step. */
async function deriveSharedKey(privateKey: CryptoKey, peerPublicKey: string): Promise<CryptoKey> {
  const curve = { name: 'ECDH', namedCurve: 'P-256' };
  const peerKey = await crypto.subtle.importKey('spki', base64ToBytes(peerPublicKey), curve, false, []);
  const cipher = { name: 'AES-GCM', length: 256 };
  return crypto.subtle.deriveKey({ name: 'ECDH', public: peerKey }, privateKey, cipher, false, ['encrypt', 'decrypt']);
}

/** Twelve pairs of digits, the same on every device. Two people compare them to be sure of a key. */
export async function keyFingerprint(publicKey: string): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', base64ToBytes(publicKey)));
  const pairs = Array.from(digest.subarray(0, FINGERPRINT_BYTES), (byte) => byte.toString(16).padStart(2, '0'));
  return pairs.join(':').toUpperCase();
}
