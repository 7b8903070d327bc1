/*
 * Checks that the address book, which the phone holds once for all accounts, is shown only to the
 * account that last connected it. The native side always returns the same contacts, so any
 * difference comes from the stored owner.
 */
import { expect, test, vi } from 'vitest';
import type { User } from '../core/records/user';
import { useAuthStore } from '../core/stores/auth-store';
import { phoneBookApi } from './phone-book';

const PHONE = { contacts: [{ id: '1', name: 'Капитан', phones: ['112'] }], connected: true };
vi.mock('../platform/phone/contacts', () => ({
  restoreNativeContacts: async () => PHONE,
  connectNativeContacts: async () => PHONE,
  clearNativeContacts: async () => {},
}));

test('only the account that opened the address book sees it', async () => {
  // A map replaces localStorage, where the owner's id is kept between calls.
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
    removeItem: (key: string) => void stored.delete(key),
  });
  const signIn = (id: string) => useAuthStore.setState({ user: { id } as User });
  signIn('1');
  await phoneBookApi.connectPhoneBook();
  expect(await phoneBookApi.restorePhoneBook()).toEqual(PHONE);
  signIn('2');
  expect(await phoneBookApi.restorePhoneBook()).toEqual({ contacts: [], connected: false });
  // Connecting again makes account 2 the owner.
  await phoneBookApi.connectPhoneBook();
  expect(await phoneBookApi.restorePhoneBook()).toEqual(PHONE);
});
