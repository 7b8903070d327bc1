/** The stored text; null when there is none or the browser refuses access to its storage. */
export function readLocalValue(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null; // A blocked storage is an empty one.
  }
}

/** Stores a text, or removes the key for null. Answers whether that worked, for callers that could store less. */
export function storeLocalValue(key: string, value: string | null): boolean {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
    return true;
  } catch {
    return false; // Blocked or full: the value lasts as long as the page.
  }
}

/** Asks the browser not to throw away what the app keeps; answers whether it promises that. */
export async function requestPersistentStorage(): Promise<boolean> {
  try {
    return (await navigator.storage.persisted()) || (await navigator.storage.persist());
  } catch {
    return false; // Not offered here, or not on an insecure page.
  }
}
