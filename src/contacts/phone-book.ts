/** The phone's address book as the contacts show it. A browser has none: there everything is empty. */

import { getSignedInUserId } from '../core/stores/signed-in-user';
import { asRecord } from '../core/text/values';
import {
  clearNativeContacts,
  connectNativeContacts,
  type NativeContact,
  pickNativeContacts,
  restoreNativeContacts,
} from '../platform/contacts';
import { readLocalValue, storeLocalValue } from '../platform/local-storage';
import { NativePermissionDeniedError } from '../platform/permissions';

export interface PhoneContact {
  /** Empty when the phone gives none. */
  id: string;
  name: string;
  phones: string[];
}

/** The account that opened the address book; the phone keeps one for all of them. */
const OWNER_KEY = 'chat:phone-book-owner';

/** Fewer signs are no number that belongs to one person. */
const MIN_KEY = 7;

export const phoneBookApi = {
  /** What was kept from earlier. */
  async restorePhoneBook(): Promise<{ contacts: PhoneContact[]; connected: boolean }> {
    const owner = readLocalValue(OWNER_KEY);
    if (owner && owner !== getSignedInUserId()) return { contacts: [], connected: false };
    const { contacts, connected } = await restoreNativeContacts();
    return { contacts: normalizePhoneContacts(contacts), connected: connected === true };
  },

  /** Lets the user choose some; whoever backs out keeps what was there. */
  async pickPhoneBookContacts(): Promise<PhoneContact[]> {
    const owner = getSignedInUserId();
    const { contacts, cancelled } = await pickNativeContacts();
    if (cancelled) return (await phoneBookApi.restorePhoneBook()).contacts;
    storeLocalValue(OWNER_KEY, owner);
    return normalizePhoneContacts(contacts);
  },

  /** Reads the whole address book, which the phone may refuse. */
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

  /** Makes the phone forget what it kept for the app. */
  async clearPhoneBook(): Promise<void> {
    await clearNativeContacts();
    storeLocalValue(OWNER_KEY, null);
  },
};

/** Contacts that can be called, by name. */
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

/** What tells a person by their number; nothing when the text is too short for one. */
export function phoneKey(phone: string | undefined): string | undefined {
  const key = normalizePhoneDigits(phone);
  return key.length >= MIN_KEY ? key : undefined;
}

export const phoneContactSubtitle = ({ phones }: PhoneContact): string =>
  phones.map(normalizePhoneDigits).filter(Boolean).join(', ') || 'контакт телефона';
