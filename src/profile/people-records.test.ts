/*
 * Follows the stored records of three accounts through a session start, a change of the account
 * list and a sign-out, and checks after each step whose records are left. The steps build on each
 * other, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { writeStoredAccounts } from '../core/account/stored-accounts';
import type { User } from '../core/records/user';
import { forgetPersonalValues } from '../auth/personal-values';
import { runSessionStartHandlers } from '../core/session';
import { useAuthStore } from '../core/stores/auth-store';
import { localKeys, storeLocalValue } from '../platform/browser/local-storage';
import { personKey } from './people-records';

const account = (id: string) => ({ id, name: id, lastUsedAt: 0 });

function keepAs(id: string): void {
  useAuthStore.setState({ user: { id } as User });
  storeLocalValue(personKey('profile', '9'), '{}');
  storeLocalValue(personKey('friendNotice', '9'), '{}');
}

test("an account's records about people are deleted when the account leaves the device", () => {
  const stored: Record<string, string> = {};
  const methods = {
    getItem: (key: string) => stored[key] ?? null,
    setItem: (key: string, text: string) => void (stored[key] = text),
    removeItem: (key: string) => void delete stored[key],
  };
  // Reads of a property reach the three methods, while listing the keys shows those of the stored
  // records.
  vi.stubGlobal('localStorage', new Proxy(stored, { get: (_, key) => Reflect.get(methods, key) }));
  vi.stubGlobal('window', new EventTarget());
  // The account is the last part but one: "friendreq-notice:own:9" gives "own".
  const kept = () =>
    [...localKeys('chat:user-profile-cache:'), ...localKeys('friendreq-notice:')].map((key) => key.split(':').at(-2));

  for (const id of ['gone', 'other', 'own']) keepAs(id);
  writeStoredAccounts([account('own'), account('other')]);
  runSessionStartHandlers('own');
  expect(kept()).toEqual(['other', 'own', 'other', 'own']);

  // No start handler runs again here. The one above left a listener for account changes, which
  // deletes the records of "other".
  writeStoredAccounts([account('own')]);
  expect(kept()).toEqual(['own', 'own']);
  // The phone still knows the account after a switch, but not after a sign-out.
  forgetPersonalValues('own');
  expect(kept()).toEqual(['own', 'own']);
  // The session's user counts as known even when the list is empty, so it takes the next call to
  // delete the last records.
  writeStoredAccounts([]);
  forgetPersonalValues('own');
  expect(kept()).toEqual([]);
});
