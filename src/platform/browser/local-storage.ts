/** The stored text. Null if there is none or the browser blocks its storage. */
export const readLocalValue = (key: string) => readFrom('localStorage', key);

/** Stores a text; null removes the key. Returns whether this worked, so that callers can store less. */
export const storeLocalValue = (key: string, value: string | null) => storeIn('localStorage', key, value);

/** Whether the browser lets this site store nothing. This includes the cookie of a session. */
export function isStorageBlocked(): boolean {
  try {
    void globalThis.localStorage;
    return false;
  } catch {
    return true;
  }
}

/** The keys that begin with `start`, for records that are stored separately. */
export function localKeys(start: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(start));
  } catch {
    return []; // A blocked storage counts as empty.
  }
}

/** A stored record. The caller must check its fields. Null if there is none or the text is damaged. */
export function readLocalJson(key: string): unknown {
  try {
    return JSON.parse(readLocalValue(key) ?? 'null');
  } catch {
    return null;
  }
}

/** Values that only this tab remembers. They survive a reload, but not the end of the tab. */
export const readTabValue = (key: string) => readFrom('sessionStorage', key);
export const storeTabValue = (key: string, value: string | null) => storeIn('sessionStorage', key, value);

/** Asks the browser to keep the app's storage permanently. Returns whether the browser agrees. */
export async function requestPersistentStorage(): Promise<boolean> {
  try {
    return (await navigator.storage.persisted()) || (await navigator.storage.persist());
  } catch {
    return false; // Not supported, or not available on an insecure page.
  }
}

type StorageName = 'localStorage' | 'sessionStorage';

function readFrom(storage: StorageName, key: string): string | null {
  try {
    return globalThis[storage].getItem(key);
  } catch {
    return null; // A blocked storage counts as empty.
  }
}

function storeIn(storage: StorageName, key: string, value: string | null): boolean {
  try {
    if (value === null) globalThis[storage].removeItem(key);
    else globalThis[storage].setItem(key, value);
    return true;
  } catch {
    return false; // The storage is blocked or full. The value lasts until the page closes.
  }
}
