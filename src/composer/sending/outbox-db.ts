/** The copy of unsent messages that outlives a cleared or full local storage. */

import { openIndexedDb, type SharedDatabase } from '../../platform/indexed-db';

const DATABASE = 'talchat-local-messages';
const STORE = 'outbox';

/** Fails where the browser has no databases. */
const openOutboxDb = (): Promise<SharedDatabase> =>
  openIndexedDb(DATABASE, 1, [{ name: STORE, keyPath: 'clientId', indexes: ['chatId'] }]);

/** Resolves once the entry is safe on the device. */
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
