/*
 * Runs the outbox store against an in-memory IndexedDB that both tests share, comparing raw rows
 * with what the store's own functions give back.
 */
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { openIndexedDb } from '../../platform/browser/indexed-db';
import { deleteOutboxRecord, readOutboxRecords, saveOutboxRecord, sealFormerRecords } from './outbox-db';

const entry = (clientId: string) => ({ clientId, chatId: '7', text: 'не ушло' });

test('only the app can read a stored message, and a message that is deleted at once does not come back', async () => {
  await saveOutboxRecord(entry('pending-1'));
  const rows = await (await openIndexedDb('talchat-local-messages', 1, [])).getAll('outbox');
  expect(rows).toMatchObject([{ clientId: 'pending-1' }]);
  expect(JSON.stringify(rows)).not.toContain('не ушло');

  // Not awaited, so the deletion is requested while the save is unfinished. The task queue runs it
  // second; otherwise the late write would bring the record back.
  void saveOutboxRecord(entry('pending-2'));
  await deleteOutboxRecord('pending-2');
  expect(await readOutboxRecords()).toEqual([entry('pending-1')]);
});

test('a readable message from an older version is sealed, and can still be sent', async () => {
  const database = await openIndexedDb('talchat-local-messages', 1, []);
  await database.clear('outbox');
  await database.put('outbox', entry('pending-3'));
  await sealFormerRecords();
  // The raw row has to be checked, since `readOutboxRecords` returns unsealed records as they are
  // and would pass without sealing.
  expect(JSON.stringify(await database.getAll('outbox'))).not.toContain('не ушло');
  expect(await readOutboxRecords()).toEqual([entry('pending-3')]);
});
