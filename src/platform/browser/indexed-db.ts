import { openDB, type IDBPDatabase } from 'idb';

/** The name of an object store. The writer sets the keys, or the records of a `KeyedStore` contain them. */
type StoreSpec = string | KeyedStore;

interface KeyedStore {
  name: string;
  keyPath?: string;
  /** Fields that are indexed. Each index has the name of its field. */
  indexes?: string[];
}

/** An open database. All callers with the same name share it, so no caller may close it. */
export type SharedDatabase = Omit<IDBPDatabase, 'close'>;

const databases = new Map<string, Promise<IDBPDatabase>>();

/** Opens a database and creates missing stores. When `stores` grows, `version` must rise. */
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
    // Another page wants to delete or upgrade the database, and waits until all pages have closed it.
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

/** Whether a database exists. Assumed in browsers that cannot tell. */
export async function hasIndexedDb(name: string): Promise<boolean> {
  if (databases.has(name)) return true; // The browser does not list it before it is ready.
  const listed = await indexedDB.databases?.();
  return listed?.some((database) => database.name === name) ?? true;
}

/** Deletes a database. Fails if this is not possible, or if another page does not close the database. */
export async function deleteIndexedDb(name: string): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  await new Promise<void>((resolve, reject) => {
    const request = indexedDB.deleteDatabase(name);
    request.addEventListener('success', () => resolve());
    request.addEventListener('error', () => reject(request.error ?? new Error(`Database not deleted: ${name}`)));
    request.addEventListener('blocked', () => reject(new Error(`Database in use: ${name}`)));
  });
}
