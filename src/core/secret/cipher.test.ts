import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { openIndexedDb } from '../../platform/indexed-db';
import { base64ToBytes, bytesToBase64 } from '../../platform/base64';
import { DECRYPTION_FAILED_TEXT, decryptE2eeText, encryptForPeer, keyFingerprint } from './cipher';
import { type DeviceKeyPair, ensureDeviceKeyPair, loadDeviceKeyPair, renewDeviceKeyPair } from './device-keys';

vi.mock('../api/save-settings', () => ({ patchOwnProfile: vi.fn() }));

const writeKeys = async (record: object | undefined) => {
  const db = await openIndexedDb('chat-e2ee', 1, ['keys']);
  await db.delete('keys', 'self');
  if (record) await db.put('keys', record, 'self');
};
const readKeys = async () => (await openIndexedDb('chat-e2ee', 1, ['keys'])).get('keys', 'self');
/** The test plays both devices in turn. */
const useDevice = (pair: DeviceKeyPair) => writeKeys({ version: 2, ...pair });

beforeEach(() => writeKeys(undefined));

test('both devices of a conversation can read a text, a third one cannot', async () => {
  const [ann, boris, eve] = [await renewDeviceKeyPair(), await renewDeviceKeyPair(), await renewDeviceKeyPair()];
  await useDevice(ann);
  const text = 'Привет 👋';
  const sealed = await encryptForPeer(text, boris.publicKeyB64);
  expect(sealed).toMatch(/^E2EE:/);
  expect(await decryptE2eeText(sealed, boris.publicKeyB64)).toBe(text);

  await useDevice(boris);
  expect(await decryptE2eeText(sealed, ann.publicKeyB64)).toBe(text);
  await useDevice(eve);
  expect(await decryptE2eeText(sealed, ann.publicKeyB64)).toBe(DECRYPTION_FAILED_TEXT);
});

test('the key is the plain shared secret, so that clients of other versions understand it', async () => {
  const [ann, boris] = [await renewDeviceKeyPair(), await renewDeviceKeyPair()];
  const publicKey = await crypto.subtle.importKey(
    'spki',
    base64ToBytes(ann.publicKeyB64),
    { name: 'ECDH', namedCurve: 'P-256' },
    false,
    [],
  );
  const secret = await crypto.subtle.deriveBits({ name: 'ECDH', public: publicKey }, boris.privateKey, 256);
  const key = await crypto.subtle.importKey('raw', secret, 'AES-GCM', false, ['encrypt']);
  const iv = new Uint8Array(12).fill(7);
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode('Да'));
  const payload = new Uint8Array([...iv, ...new Uint8Array(sealed)]);

  await useDevice(ann);
  expect(await decryptE2eeText(`E2EE:${bytesToBase64(payload)}`, boris.publicKeyB64)).toBe('Да');
});

test('a text that cannot be decrypted is replaced by the notice, plain text stays', async () => {
  const { publicKeyB64 } = await ensureDeviceKeyPair();
  const sealed = await encryptForPeer('да', publicKeyB64);
  const damaged = [sealed.slice(0, -8), 'E2EE:', 'E2EE:не base64', `E2EE:${btoa('short')}`];
  expect(await Promise.all(damaged.map((text) => decryptE2eeText(text, publicKeyB64)))).toEqual(
    damaged.map(() => DECRYPTION_FAILED_TEXT),
  );
  expect(await decryptE2eeText(sealed, 'no key')).toBe(DECRYPTION_FAILED_TEXT);
  expect(await decryptE2eeText('См. E2EE:', publicKeyB64)).toBe('См. E2EE:');

  await writeKeys(undefined);
  expect(await decryptE2eeText(sealed, publicKeyB64)).toBe(DECRYPTION_FAILED_TEXT);
  await expect(encryptForPeer('да', publicKeyB64)).rejects.toThrow('No local key pair');
});

test('the private key cannot be exported, and two tabs that create a pair at once get the same one', async () => {
  const [one, other] = await Promise.all([ensureDeviceKeyPair(), ensureDeviceKeyPair()]);
  expect(one.publicKeyB64).toBe(other.publicKeyB64);
  expect(one.privateKey.extractable).toBe(false);
  await expect(crypto.subtle.exportKey('pkcs8', one.privateKey)).rejects.toThrow();
  expect((await ensureDeviceKeyPair()).publicKeyB64).toBe(one.publicKeyB64);
});

test('a pair that an older version stored as text still works, and is converted', async () => {
  const pair = await crypto.subtle.generateKey({ name: 'ECDH', namedCurve: 'P-256' }, true, ['deriveBits']);
  const encode = async (format: 'spki' | 'pkcs8', key: CryptoKey) =>
    bytesToBase64(new Uint8Array(await crypto.subtle.exportKey(format, key)));
  const publicKeyB64 = await encode('spki', pair.publicKey);
  await writeKeys({ publicKeyB64, privateKeyB64: await encode('pkcs8', pair.privateKey) });

  const sealed = await encryptForPeer('да', publicKeyB64);
  expect(await decryptE2eeText(sealed, publicKeyB64)).toBe('да');
  expect(await readKeys()).toEqual({ version: 2, publicKeyB64, privateKey: expect.any(CryptoKey) });
  expect((await loadDeviceKeyPair())?.publicKeyB64).toBe(publicKeyB64);
});

test('a fingerprint is twelve pairs of digits', async () => {
  expect(await keyFingerprint(btoa('key'))).toBe('2C:70:E1:2B:7A:06:46:F9:22:79:F4:27');
});
