/** A second copy of unsent messages, for the case that local storage is cleared or full. */

import { openIndexedDb, type SharedDatabase } from '../../platform/indexed-db';

const DATABASE = 'talchat-local-messages';
const STORE = 'outbox';

/** Fails when the browser has no databases. */
const openOutboxDb = (): Promise<SharedDatabase> =>
  openIndexedDb(DATABASE, 1, [{ name: STORE, keyPath: 'clientId', indexes: ['chatId'] }]);

/** Resolves when the entry is safely stored. */
export async function saveOutboxRecord(entry: { clientId: string }): Promise<void> {
  const transaction = (await openOutboxDb()).transaction(STORE, 'readwrite');
  await Promise.all([transaction.store.put({ ...entry, savedAt: Date.now() }), transaction.done]);
}

export async function deleteOutboxRecord(clientId: string): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  await (await openOutboxDb()).delete(STORE, clientId);
}

export async function readOutboxRecords(): Promise<unknown[]> {
  if (typeof indexedDB === 'undefined') return [];
  return (await openOutboxDb()).getAll(STORE);
}
