/*
 * Checks that unsent notes outlast a sign-out when storage is nearly full. They leave the store
 * while nobody is signed in, and return after the next sign-in.
 */
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { useAuthStore } from '../../core/stores/auth-store';
import { stubLocalStorage } from '../../platform/testing/memory-local-storage';
import { sealLeftNotes, takeBackNotes } from './left-notes';
import { useNotesStore } from './notes-store';

const signIn = (id: string | null) => useAuthStore.setState({ user: id === null ? null : ({ id } as never) });

test.each([
  ['sealed', 'x'],
  // Sealed, such a text takes up almost three times the room.
  ['readable if there is no room for anything else', 'я'],
])('with a full storage, unsent notes wait for their user: %s', async (_state, letter) => {
  // Readable, both texts fit. Sealed, 10,000 letters "я" would need far more than 18,000, so that
  // case falls back.
  const values = stubLocalStorage(18_000);
  signIn('1');
  const body = letter.repeat(10_000);
  useNotesStore.getState().addNote({ title: 'Важное', body });
  signIn(null);
  await sealLeftNotes();
  expect(useNotesStore.getState().notes).toEqual([]);
  // Only the fallback may leave the text readable.
  expect([...values.values()].join('').includes(body)).toBe(letter === 'я');

  signIn('1');
  await takeBackNotes();
  expect(useNotesStore.getState().notes).toMatchObject([{ title: 'Важное', body }]);
  expect([...values.values()].join('')).toContain(body);
  signIn(null);
  // The store outlives a case, so the next one must find it empty.
  useNotesStore.setState({ ownerUserId: null, notes: [] });
});
