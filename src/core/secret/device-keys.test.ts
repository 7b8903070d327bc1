/*
 * Follows a device's key pair through creation, takeover of an older stored form, renewal and
 * publication, and checks what stays readable after each. The key store is an in-memory IndexedDB
 * and the service is replaced by two mocks: one says which key it holds, the other records the
 * keys sent to it. Whoever signed in last owns the pair in use, so the order of the sign-ins
 * matters throughout.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { bytesToBase64 } from '../../platform/browser/base64';
import { deleteIndexedDb, openIndexedDb } from '../../platform/browser/indexed-db';
import { ApiError } from '../api/api-errors';
import { readPublicKey } from '../api/people-api';
import { patchOwnProfile } from '../api/save-settings';
import type { User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { DECRYPTION_FAILED_TEXT, decryptE2eeText, encryptForPeer } from './cipher';
import { ensureDeviceKeyPair, publishDeviceKey, renewDeviceKeyPair, uploadSecretChatPublicKey } from './device-keys';
import { decryptTextFromPeer, readPeerPublicKey } from './peer-keys';

// Vitest moves these mocks above the imports, so the modules under test receive them instead of
// the real calls.
vi.mock('../api/people-api', () => ({ readPublicKey: vi.fn() }));
vi.mock('../api/save-settings', () => ({ patchOwnProfile: vi.fn() }));

const publish = vi.mocked(patchOwnProfile);
/**
 * Lists the keys in the order they were sent, including those whose call was rejected.
 */
const publishedKeys = () => publish.mock.calls.map(([{ publicKey }]) => publicKey);

/** Everybody has their own keys on a device, so the test plays all sides in turn. */
const signIn = (id: string) => {
  useAuthStore.setState({ user: { id } as User });
  return ensureDeviceKeyPair();
};
/** What another person writes for a key. */
const writeFor = async (publicKey: string, text: string) => {
  // Boris seals the text at once, and Ann is signed in again at the end. The returned function
  // decrypts only when called, with the keys that the device holds by then, so a test can change
  // the keys in between.
  const { publicKeyB64 } = await signIn('boris');
  const sealed = await encryptForPeer(text, publicKey);
  await signIn('ann');
  return () => decryptE2eeText(sealed, [publicKeyB64]);
};

beforeEach(async () => {
  // Each test starts without stored keys. The reset also drops answers queued by an earlier test,
  // and by default the service knows no key.
  await deleteIndexedDb('chat-e2ee');
  publish.mockReset();
  vi.mocked(readPublicKey).mockReset().mockResolvedValue(null);
});

test('the private key cannot be exported, and two tabs that create a pair at once get the same one', async () => {
  // Both calls start before either is awaited, so they compete to create the first pair.
  const [one, other] = await Promise.all([signIn('ann'), signIn('ann')]);
  expect(one.publicKeyB64).toBe(other.publicKeyB64);
  await expect(crypto.subtle.exportKey('pkcs8', one.privateKey)).rejects.toThrow();
  expect((await ensureDeviceKeyPair()).publicKeyB64).toBe(one.publicKeyB64);
});

test.each(['as text', 'as a key'])('the pair that all people of a device once shared, stored %s', async (form) => {
  // The pair is extractable because the older text form needs the private key exported as pkcs8.
  const pair = await crypto.subtle.generateKey({ name: 'ECDH', namedCurve: 'P-256' }, true, ['deriveKey']);
  const encode = async (format: 'spki' | 'pkcs8', key: CryptoKey) =>
    bytesToBase64(new Uint8Array(await crypto.subtle.exportKey(format, key)));
  const publicKeyB64 = await encode('spki', pair.publicKey);
  const privateKey =
    form === 'as text'
      ? { privateKeyB64: await encode('pkcs8', pair.privateKey) }
      : { version: 2, privateKey: pair.privateKey };
  // The entry is stored under "self", a name that belongs to no particular person. Its private key
  // is either base64 text or a CryptoKey, which IndexedDB can hold directly.
  await (await openIndexedDb('chat-e2ee', 1, ['keys'])).put('keys', { publicKeyB64, ...privateKey }, 'self');

  // Others know the key as that of the first person to come.
  expect((await signIn('ann')).publicKeyB64).toBe(publicKeyB64);
  const boris = await signIn('boris');
  expect(boris.publicKeyB64).not.toBe(publicKeyB64);
  const read = await writeFor(publicKeyB64, 'для Анны');
  expect(await read()).toBe('для Анны');

  // Ann holds the old shared pair, so this text is sealed with that pair on both sides. Boris has
  // a new pair of his own and can read it only if the shared one is still kept among his other
  // pairs.
  const fromAnn = await encryptForPeer('раньше', publicKeyB64);
  await signIn('boris');
  expect(await decryptE2eeText(fromAnn, [publicKeyB64])).toBe('раньше');
});

test('after a renewal without an answer, the device reads what was written for either key', async () => {
  const before = await signIn('ann');
  const readOld = await writeFor(before.publicKeyB64, 'для старого');
  // A failed call leaves open whether the service took the new key, so both pairs have to be kept.
  publish.mockRejectedValueOnce(new Error('no answer'));
  await expect(renewDeviceKeyPair()).rejects.toThrow('no answer');
  // The first published key is the one from the failed renewal. It is taken from the mock because
  // the renewal threw instead of returning it.
  const readNew = await writeFor(String(publishedKeys()[0]), 'для нового');
  expect([await readOld(), await readNew()]).toEqual(['для старого', 'для нового']);

  // The user was told that the old key stays. So it is published again.
  await uploadSecretChatPublicKey();
  expect(publishedKeys().at(-1)).toBe(before.publicKeyB64);

  // This renewal succeeds and ends the uncertainty. The original pair and the one from the failed
  // attempt are both gone, so neither text can be read any more.
  const renewed = await renewDeviceKeyPair();
  expect([await readOld(), await readNew()]).toEqual([DECRYPTION_FAILED_TEXT, DECRYPTION_FAILED_TEXT]);
  expect((await signIn('ann')).publicKeyB64).toBe(renewed.publicKeyB64);
});

test('the key is published again only when the service has another one, or does not say', async () => {
  const { publicKeyB64 } = await signIn('ann');
  vi.mocked(readPublicKey).mockResolvedValue(publicKeyB64);
  await uploadSecretChatPublicKey();
  expect(publishedKeys()).toEqual([]);
  // Two answers are queued: a different key, then a failed request. Each of the two uploads below
  // must therefore publish, which makes two entries.
  vi.mocked(readPublicKey).mockResolvedValueOnce('the key of another device').mockRejectedValueOnce(new Error());
  await uploadSecretChatPublicKey();
  await uploadSecretChatPublicKey();
  expect(publishedKeys()).toEqual([publicKeyB64, publicKeyB64]);
});

test('the key of a new device is offered until the service has it, though the user does nothing', async () => {
  await signIn('ann');
  // Bare event targets take the place of the browser's, so listeners can be attached without a
  // page.
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
  // Only the timeouts are faked. Other ways of scheduling stay real, so the key store and Web
  // Crypto can still finish their work.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Two refusals with 503 and then success make the three calls counted below.
  publish.mockRejectedValueOnce(new ApiError('', 503)).mockRejectedValueOnce(new ApiError('', 503));
  let isPublished = false;
  // Not awaited, because it cannot finish until the loop has moved the clock past the waiting
  // times.
  void publishDeviceKey().then(() => (isPublished = true));
  for (const count of [1, 2, 3]) {
    await vi.waitFor(() => expect(publish).toHaveBeenCalledTimes(count));
    await vi.advanceTimersByTimeAsync(2000);
  }
  expect(isPublished).toBe(true);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a new key of the other person leaves the history readable, own words too', async () => {
  // Two ids stand for two devices of Boris, as each id gets its own pair. Ann signs in after them
  // and so writes the texts in the loop.
  const devices = [await signIn('phone of boris'), await signIn('laptop of boris')];
  const ann = await signIn('ann');
  const written: string[] = [];
  for (const { publicKeyB64 } of devices) {
    // The service names the phone's key first and the laptop's key second, as if Boris had changed
    // devices between the two texts.
    vi.mocked(readPublicKey).mockResolvedValue(publicKeyB64);
    written.push(await encryptForPeer('от Анны', (await readPeerPublicKey('boris')) ?? ''));
  }
  // The phone still writes with the earlier key, although the service has since named the
  // laptop's.
  await signIn('phone of boris');
  written.push(await encryptForPeer('с телефона', ann.publicKeyB64));

  await signIn('ann');
  // From here the service cannot be asked, so the texts can be opened only with keys of Boris that
  // the device has remembered. The first and third need the phone's key, the second the laptop's.
  vi.mocked(readPublicKey).mockRejectedValue(new Error('no network'));
  const texts = await Promise.all(written.map((text) => decryptTextFromPeer(text, 'boris')));
  expect(texts).toEqual(['от Анны', 'от Анны', 'с телефона']);
});
