/*
 * Checks sharing, store creation and deletion against an IndexedDB in memory, which this import
 * must install first.
 */
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { deleteIndexedDb, openIndexedDb } from './indexed-db';

test('creates the missing stores and shares one connection', async () => {
  const [db, same] = await Promise.all([
    openIndexedDb('files', 1, ['blobs', { name: 'chats', keyPath: 'id' }]),
    openIndexedDb('files', 1, ['blobs', { name: 'chats', keyPath: 'id' }]),
  ]);
  expect(same).toBe(db);
  // "blobs" has no key path, so the key is passed separately.
  await db.put('blobs', 'text', 'key');
  await db.put('chats', { id: '7' });
  expect([await db.get('blobs', 'key'), await db.get('chats', '7')]).toEqual(['text', { id: '7' }]);
});

test('an open database can be deleted, and opens empty afterwards', async () => {
  await (await openIndexedDb('drafts', 1, ['texts'])).put('texts', 'old', 'key');
  // The connection is still open here. The deletion succeeds because its `blocking` handler closes
  // and forgets it.
  await deleteIndexedDb('drafts');
  const db = await openIndexedDb('drafts', 1, ['texts']);
  expect(await db.get('texts', 'key')).toBeUndefined();
});
