import { openDB, type IDBPDatabase } from 'idb';

/** Name of an object store whose keys the writer gives, or a store that finds the key in its records. */
export type StoreSpec = string | KeyedStore;

interface KeyedStore {
  name: string;
  keyPath?: string;
  /** Fields by which records are also found; each index has its field's name. */
  indexes?: string[];
}

/** An open database. All callers of a name share it, so nobody closes it. */
export type SharedDatabase = Omit<IDBPDatabase, 'close'>;

const databases = new Map<string, Promise<IDBPDatabase>>();

/** Opens a database and creates the stores that are missing; `version` rises whenever `stores` grows. */
export function openIndexedDb(name: string, version: number, stores: StoreSpec[]): Promise<SharedDatabase> {
  const opened = databases.get(name);
  if (opened) return opened;

  const forget = () => {
    if (databases.get(name) === opening) databases.delete(name);
  };
  const opening = openDB(name, version, {
    upgrade(db) {
      for (const store of stores) {
        const {
          name: storeName,
          keyPath,
          indexes = [],
        }: KeyedStore = typeof store === 'string' ? { name: store } : store;
        if (db.objectStoreNames.contains(storeName)) continue;
        const created = db.createObjectStore(storeName, { keyPath });
        for (const field of indexes) created.createIndex(field, field);
      }
    },
    // Another page deletes or renews the database and waits until everybody let go of it.
    blocking() {
      forget();
      void opening.then((db) => db.close());
    },
    terminated: forget,
  });
  opening.catch(forget);
  databases.set(name, opening);
  return opening;
}

/** Deletes a database. Fails when that is not possible, or not before another page lets go of it. */
export async function deleteIndexedDb(name: string): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  await new Promise<void>((resolve, reject) => {
    const request = indexedDB.deleteDatabase(name);
    request.addEventListener('success', () => resolve());
    request.addEventListener('error', () => reject(request.error ?? new Error(`Database not deleted: ${name}`)));
    request.addEventListener('blocked', () => reject(new Error(`Database in use: ${name}`)));
  });
}
