/** Whether the page may store copies of files. Some browsers forbid even the name of the storage. */
export function hasCacheStorage(): boolean {
  try {
    return typeof caches !== 'undefined';
  } catch {
    return false;
  }
}
