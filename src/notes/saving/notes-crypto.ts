/**
 * Reads old notes, which the service may hold in encrypted form. The key is made from the user's id, so the encryption
 * protects nothing. New notes are therefore sent as plain text, and the app does not claim that notes are encrypted.
 */

import { NOTES_KEY_SALT } from '../../config';
import { base64ToBytes } from '../../platform/browser/base64';
import { asRecord, toText } from '../../core/text/values';
import { readLocalJson } from '../../platform/browser/local-storage';

const PREFIX = 'enc:';
const USER_KEY = 'chat-current-user';
const VECTOR_BYTES = 12;
const ROUNDS = 100_000;

/** Decrypts a field. A field that cannot be decrypted stays as it is. */
export async function decryptNoteField(value: string): Promise<string> {
  if (!value.startsWith(PREFIX)) return value;
  const user = asRecord(readLocalJson(USER_KEY));
  const material = toText(user.token) || toText(user.id);
  if (!material) return value;
  try {
    const bytes = base64ToBytes(value.slice(PREFIX.length));
    const algorithm = { name: 'AES-GCM', iv: bytes.subarray(0, VECTOR_BYTES) };
    const key = await deriveNotesKey(material);
    const plain = await crypto.subtle.decrypt(algorithm, key, bytes.subarray(VECTOR_BYTES));
    return new TextDecoder().decode(plain);
  } catch {
    return value; // The field is damaged or was encrypted with another key.
  }
}

let last: { material: string; key: Promise<CryptoKey> } | undefined;

function deriveNotesKey(material: string): Promise<CryptoKey> {
  if (last?.material !== material) last = { material, key: derive(material) };
  return last.key;
}

async function derive(material: string): Promise<CryptoKey> {
  const encoder = new TextEncoder();
  const password = await crypto.subtle.importKey('raw', encoder.encode(material), 'PBKDF2', false, ['deriveKey']);
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', iterations: ROUNDS, salt: encoder.encode(NOTES_KEY_SALT) };
  return crypto.subtle.deriveKey(algorithm, password, { name: 'AES-GCM', length: 256 }, false, ['decrypt']);
}
