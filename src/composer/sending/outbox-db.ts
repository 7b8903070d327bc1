/**
 * A second copy of unsent messages, for the case that local storage is cleared or full. Nobody can read it, so it also
 * keeps the messages of users who have signed out.
 */

import { sealText, unsealText } from '../../core/cache/device-seal';
import { writeWithRoom } from '../../core/cache/media-space';
import { createTaskQueue } from '../../core/cache/task-queue';
import { isRecord } from '../../core/text/values';
import { openIndexedDb, type SharedDatabase } from '../../platform/browser/indexed-db';

const DATABASE = 'talchat-local-messages';
const STORE = 'outbox';

/** Encrypting takes a moment. A message that is deleted meanwhile must not be stored afterwards. */
const inOrder = createTaskQueue();

/** Fails when the browser has no databases. */
const openOutboxDb = (): Promise<SharedDatabase> =>
  openIndexedDb(DATABASE, 1, [{ name: STORE, keyPath: 'clientId', indexes: ['chatId'] }]);

interface StoredEntry {
  clientId: string;
  chatId?: string;
}

/** Resolves when the entry is safely stored. */
export const saveOutboxRecord = (entry: StoredEntry): Promise<void> => inOrder(() => storeSealed(entry));

async function storeSealed(entry: StoredEntry): Promise<void> {
  const { clientId, chatId } = entry;
  const record = { clientId, chatId, sealed: await sealText(JSON.stringify(entry)), savedAt: Date.now() };
  await writeWithRoom(async () => {
    const transaction = (await openOutboxDb()).transaction(STORE, 'readwrite');
    await Promise.all([transaction.store.put(record), transaction.done]);
  });
}

/** Seals the entries that an older version has stored in readable form. */
export const sealFormerRecords = (): Promise<void> =>
  inOrder(async () => {
    if (typeof indexedDB === 'undefined') return;
    const records: unknown[] = await (await openOutboxDb()).getAll(STORE);
    for (const record of records) if (isFormer(record)) await storeSealed(record);
  });

const isFormer = (record: unknown): record is StoredEntry => isRecord(record) && typeof record.sealed !== 'string';

export const deleteOutboxRecord = (clientId: string): Promise<void> =>
  inOrder(async () => {
    if (typeof indexedDB !== 'undefined') await (await openOutboxDb()).delete(STORE, clientId);
  });

/** The entries of all users. Null stands for an entry whose key is lost. */
export async function readOutboxRecords(): Promise<unknown[]> {
  if (typeof indexedDB === 'undefined') return [];
  const records: unknown[] = await (await openOutboxDb()).getAll(STORE);
  return Promise.all(records.map(openRecord));
}

async function openRecord(record: unknown): Promise<unknown> {
  // Older versions stored the entries in readable form.
  if (!isRecord(record) || typeof record.sealed !== 'string') return record;
  const text = await unsealText(record.sealed);
  return text && JSON.parse(text);
}
