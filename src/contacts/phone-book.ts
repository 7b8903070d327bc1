/** The phone's address book, prepared for the contacts. In a browser it is always empty. */

import { getSignedInUserId } from '../core/stores/signed-in-user';
import { asRecord } from '../core/text/values';
import {
  clearNativeContacts,
  connectNativeContacts,
  type NativeContact,
  pickNativeContacts,
  restoreNativeContacts,
} from '../platform/phone/contacts';
import { readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { NativePermissionDeniedError } from '../platform/browser/permissions';

export interface PhoneContact {
  /** Empty when the phone gives none. */
  id: string;
  name: string;
  phones: string[];
}

/** The account that opened the address book. The phone keeps one address book for all accounts. */
const OWNER_KEY = 'chat:phone-book-owner';

/** Shorter numbers, such as emergency numbers, do not identify a person. */
const MIN_KEY = 7;

export const phoneBookApi = {
  /** The contacts that the phone has stored for the app. */
  async restorePhoneBook(): Promise<{ contacts: PhoneContact[]; connected: boolean }> {
    const owner = readLocalValue(OWNER_KEY);
    if (owner && owner !== getSignedInUserId()) return { contacts: [], connected: false };
    const { contacts, connected } = await restoreNativeContacts();
    return { contacts: normalizePhoneContacts(contacts), connected: connected === true };
  },

  /** Lets the user choose contacts. Cancelling keeps the earlier choice. */
  async pickPhoneBookContacts(): Promise<PhoneContact[]> {
    const owner = getSignedInUserId();
    const { contacts, cancelled } = await pickNativeContacts();
    if (cancelled) return (await phoneBookApi.restorePhoneBook()).contacts;
    storeLocalValue(OWNER_KEY, owner);
    return normalizePhoneContacts(contacts);
  },

  /** Reads the whole address book. The phone may refuse this. */
  async connectPhoneBook(): Promise<PhoneContact[]> {
    const owner = getSignedInUserId();
    try {
      const { contacts } = await connectNativeContacts();
      storeLocalValue(OWNER_KEY, owner);
      return normalizePhoneContacts(contacts);
    } catch (error) {
      const isRefusal = asRecord(error).code === 'CONTACTS_PERMISSION_DENIED';
      throw isRefusal ? new NativePermissionDeniedError('contacts') : error;
    }
  },

  /** Deletes the contacts that the phone has stored for the app. */
  async clearPhoneBook(): Promise<void> {
    await clearNativeContacts();
    storeLocalValue(OWNER_KEY, null);
  },
};

/** The contacts that have a phone number, sorted by name. */
function normalizePhoneContacts(contacts: readonly Partial<NativeContact>[] = []): PhoneContact[] {
  return contacts
    .map(({ id, name, phones = [] }) => ({
      id: String(id ?? ''),
      name: name?.trim() || 'Без имени',
      phones: phones.map((phone) => phone.trim()).filter(Boolean),
    }))
    .filter(({ phones }) => phones.length > 0)
    .sort(byName);
}

const collator = new Intl.Collator('ru');
export const byName = (one: { name: string }, other: { name: string }) => collator.compare(one.name, other.name);

/** The digits and plus signs of a text, by which numbers are compared. */
export const normalizePhoneDigits = (text = ''): string => text.replace(/[^\d+]/g, '');

/** The key that identifies a person by phone number; undefined when the text is too short. */
export function phoneKey(phone: string | undefined): string | undefined {
  const key = normalizePhoneDigits(phone);
  return key.length >= MIN_KEY ? key : undefined;
}

export const phoneContactSubtitle = ({ phones }: PhoneContact): string =>
  phones.map(normalizePhoneDigits).filter(Boolean).join(', ') || 'контакт телефона';
