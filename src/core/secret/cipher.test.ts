/*
 * Checks the format of secret texts from both ends, with real Web Crypto and an in-memory
 * IndexedDB that the first import installs. Signing in as someone else switches the key pair that
 * the cipher loads, so the last person signed in is the one who encrypts or decrypts.
 */
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../platform/browser/base64';
import type { User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { DECRYPTION_FAILED_TEXT, decryptE2eeText, encryptForPeer, keyFingerprint } from './cipher';
import { ensureDeviceKeyPair } from './device-keys';

/** Everybody has their own keys on a device, so the test plays all sides in turn. */
const signIn = (id: string) => {
  useAuthStore.setState({ user: { id } as User });
  return ensureDeviceKeyPair();
};

test('both devices of a conversation can read a text, a third one cannot', async () => {
  // Ann signs in last and is therefore the sender below.
  const [boris, ann] = [await signIn('boris'), await signIn('ann')];
  const text = 'Привет 👋';
  const sealed = await encryptForPeer(text, boris.publicKeyB64);
  expect(sealed).toMatch(/^E2EE:/);
  // Ann reads her own text: her private key with the public key of Boris gives the same secret as
  // his private key with hers.
  expect(await decryptE2eeText(sealed, [boris.publicKeyB64])).toBe(text);

  await signIn('boris');
  expect(await decryptE2eeText(sealed, [ann.publicKeyB64])).toBe(text);
  await signIn('eve');
  expect(await decryptE2eeText(sealed, [ann.publicKeyB64])).toBe(DECRYPTION_FAILED_TEXT);
});

test('the key is the plain shared secret, so that clients of other versions understand it', async () => {
  const [boris, ann] = [await signIn('boris'), await signIn('ann')];
  const publicKey = await crypto.subtle.importKey(
    'spki',
    base64ToBytes(ann.publicKeyB64),
    { name: 'ECDH', namedCurve: 'P-256' },
    false,
    [],
  );
  // The key is built by hand from the raw 256 bits. A hash or other derivation step added to the
  // cipher would make this test fail.
  const secret = await crypto.subtle.deriveBits({ name: 'ECDH', public: publicKey }, boris.privateKey, 256);
  const key = await crypto.subtle.importKey('raw', secret, 'AES-GCM', false, ['encrypt']);
  const iv = new Uint8Array(12).fill(7);
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode('Да'));
  const payload = new Uint8Array([...iv, ...new Uint8Array(sealed)]);

  expect(await decryptE2eeText(`E2EE:${bytesToBase64(payload)}`, [boris.publicKeyB64])).toBe('Да');
});

test('a text that cannot be decrypted is replaced by the notice, plain text stays', async () => {
  const { publicKeyB64 } = await signIn('ann');
  const sealed = await encryptForPeer('да', publicKeyB64);
  // The first text loses its last 8 base64 characters, which shortens the payload from 32 to 27
  // bytes and cuts into the authentication tag. The last one holds 5 bytes, fewer than the 12 of
  // the vector.
  const damaged = [sealed.slice(0, -8), 'E2EE:', 'E2EE:не base64', `E2EE:${btoa('short')}`];
  expect(await Promise.all(damaged.map((text) => decryptE2eeText(text, [publicKeyB64])))).toEqual(
    damaged.map(() => DECRYPTION_FAILED_TEXT),
  );
  expect(await decryptE2eeText(sealed, ['no key'])).toBe(DECRYPTION_FAILED_TEXT);
  // The prefix counts only at the very start of a text.
  expect(await decryptE2eeText('См. E2EE:', [publicKeyB64])).toBe('См. E2EE:');

  // With nobody signed in there is no key pair: reading gives the notice, but writing must fail
  // loudly.
  useAuthStore.setState({ user: null });
  expect(await decryptE2eeText(sealed, [publicKeyB64])).toBe(DECRYPTION_FAILED_TEXT);
  await expect(encryptForPeer('да', publicKeyB64)).rejects.toThrow('No local key pair');
});

test('a fingerprint is twelve pairs of digits', async () => {
  expect(await keyFingerprint(btoa('key'))).toBe('2C:70:E1:2B:7A:06:46:F9:22:79:F4:27');
});
