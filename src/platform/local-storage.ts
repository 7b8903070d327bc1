/** The stored text; null when there is none or the browser refuses access to its storage. */
export const readLocalValue = (key: string) => readFrom('localStorage', key);

/** Stores a text, or removes the key for null. Answers whether that worked, for callers that could store less. */
export const storeLocalValue = (key: string, value: string | null) => storeIn('localStorage', key, value);

/** The keys that begin with a text, for records that are stored one by one. */
export function localKeys(start: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(start));
  } catch {
    return []; // A blocked storage is an empty one.
  }
}

/** A stored record, whose shape its reader has to check; null when there is none, or only damaged text. */
export function readLocalJson(key: string): unknown {
  try {
    return JSON.parse(readLocalValue(key) ?? 'null');
  } catch {
    return null;
  }
}

/** The same for what only this tab remembers, over reloads, until it is closed. */
export const readTabValue = (key: string) => readFrom('sessionStorage', key);
export const storeTabValue = (key: string, value: string | null) => storeIn('sessionStorage', key, value);

/** Asks the browser not to throw away what the app keeps; answers whether it promises that. */
export async function requestPersistentStorage(): Promise<boolean> {
  try {
    return (await navigator.storage.persisted()) || (await navigator.storage.persist());
  } catch {
    return false; // Not offered here, or not on an insecure page.
  }
}

type StorageName = 'localStorage' | 'sessionStorage';

function readFrom(storage: StorageName, key: string): string | null {
  try {
    return globalThis[storage].getItem(key);
  } catch {
    return null; // A blocked storage is an empty one.
  }
}

function storeIn(storage: StorageName, key: string, value: string | null): boolean {
  try {
    if (value === null) globalThis[storage].removeItem(key);
    else globalThis[storage].setItem(key, value);
    return true;
  } catch {
    return false; // Blocked or full: the value lasts as long as the page.
  }
}
