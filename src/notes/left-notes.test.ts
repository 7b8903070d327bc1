/*
 * Checks that an unsent note survives a sign-out when the storage has little room. Each case adds
 * a note as user 1, signs out, seals, then signs in again and takes the note back. The order
 * matters, as sealing is tested with nobody signed in.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { useAuthStore } from '../core/stores/auth-store';
import { sealLeftNotes, takeBackNotes } from './left-notes';
import { useNotesStore } from './notes-store';

const signIn = (id: string | null) => useAuthStore.setState({ user: id === null ? null : ({ id } as never) });

/** A storage that is full at the given number of characters. */
function stubStorage(limit: number): Map<string, string> {
  const values = new Map<string, string>();
  const storage = {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => {
      // The old value under the same key is left out, since the new one replaces it. Names count
      // towards the limit as well as values.
      const others = [...values].filter(([name]) => name !== key).flat();
      if (others.join('').length + key.length + value.length > limit) throw new DOMException('', 'QuotaExceededError');
      values.set(key, value);
    },
    removeItem: (key: string) => void values.delete(key),
  };
  // The browser's storage also lists its keys as properties.
  const keys = {
    ownKeys: () => [...values.keys()],
    // A proxy may report a property that its target lacks only as configurable; otherwise listing
    // the keys throws.
    getOwnPropertyDescriptor: () => ({ enumerable: true, configurable: true }),
  };
  vi.stubGlobal('localStorage', new Proxy(storage, keys));
  return values;
}

test.each([
  ['sealed', 'x'],
  // Sealed, such a text takes up almost three times the room.
  ['readable if there is no room for anything else', 'я'],
])('with a full storage, unsent notes wait for their user: %s', async (_state, letter) => {
  // Room for one readable copy of the 10,000 characters, but not for two.
  const values = stubStorage(18_000);
  signIn('1');
  const body = letter.repeat(10_000);
  useNotesStore.getState().addNote({ title: 'Важное', body });
  signIn(null);
  await sealLeftNotes();
  expect(useNotesStore.getState().notes).toEqual([]);
  // Only the Cyrillic body may still be readable here, because its sealed form exceeds the limit.
  expect([...values.values()].join('').includes(body)).toBe(letter === 'я');

  signIn('1');
  await takeBackNotes();
  expect(useNotesStore.getState().notes).toMatchObject([{ title: 'Важное', body }]);
  expect([...values.values()].join('')).toContain(body);
  signIn(null);
  // The store outlives a case, so the next one would otherwise start with this note.
  useNotesStore.setState({ ownerUserId: null, notes: [] });
});
