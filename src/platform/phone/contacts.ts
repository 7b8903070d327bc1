/** The part of the phone's address book that the user has shared with the app. Browsers have none. */

import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

export interface NativeContact {
  id: string;
  name: string;
  phones: string[];
}

/** The contacts stored earlier. `connected` is true if the user has shared the whole address book. */
export async function restoreNativeContacts(): Promise<{ contacts: NativeContact[]; connected: boolean }> {
  if (!isNativeApp()) return { contacts: [], connected: false };
  const { PhoneBook } = await loadShellPlugins();
  return PhoneBook.restore();
}

/** Lets the user choose single contacts. This needs no permission. */
export async function pickNativeContacts(): Promise<{ contacts?: NativeContact[]; cancelled?: boolean }> {
  if (!isNativeApp()) return { cancelled: true };
  const { PhoneBook } = await loadShellPlugins();
  return PhoneBook.pick();
}

/** Reads and stores the whole address book. Fails with the code "CONTACTS_PERMISSION_DENIED" if the user refuses. */
export async function connectNativeContacts(): Promise<{ contacts: NativeContact[] }> {
  if (!isNativeApp()) return { contacts: [] };
  const { PhoneBook } = await loadShellPlugins();
  return PhoneBook.connect();
}

/** Deletes the stored contacts and ends the connection. */
export async function clearNativeContacts(): Promise<void> {
  if (!isNativeApp()) return;
  const { PhoneBook } = await loadShellPlugins();
  await PhoneBook.clear();
}
