/** The phone's address book, as far as the user opened it to the app. A browser has none. */

import { isNativeApp } from './app-kind';
import { loadShellPlugins } from './shell';

export interface NativeContact {
  id: string;
  name: string;
  phones: string[];
}

/** The contacts kept from earlier; `connected` when the whole address book was opened. */
export async function restoreNativeContacts(): Promise<{ contacts: NativeContact[]; connected: boolean }> {
  if (!isNativeApp()) return { contacts: [], connected: false };
  const { PhoneBook } = await loadShellPlugins();
  return PhoneBook.restore();
}

/** Lets the user choose contacts one by one, which needs no permission. */
export async function pickNativeContacts(): Promise<{ contacts?: NativeContact[]; cancelled?: boolean }> {
  if (!isNativeApp()) return { cancelled: true };
  const { PhoneBook } = await loadShellPlugins();
  return PhoneBook.pick();
}

/** Reads and keeps the whole address book; fails with the code "CONTACTS_PERMISSION_DENIED" on a refusal. */
export async function connectNativeContacts(): Promise<{ contacts: NativeContact[] }> {
  if (!isNativeApp()) return { contacts: [] };
  const { PhoneBook } = await loadShellPlugins();
  return PhoneBook.connect();
}

/** Forgets the kept contacts and the connection. */
export async function clearNativeContacts(): Promise<void> {
  if (!isNativeApp()) return;
  const { PhoneBook } = await loadShellPlugins();
  await PhoneBook.clear();
}
