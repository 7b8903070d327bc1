import { vi } from 'vitest';

/** Replaces the browser's local storage by a map with its values. It is full at the given number of characters. */
export function stubLocalStorage(limit = Infinity): Map<string, string> {
  const values = new Map<string, string>();
  const storage = {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => {
      const others = [...values].filter(([name]) => name !== key).flat();
      if (others.join('').length + key.length + value.length > limit) throw new DOMException('', 'QuotaExceededError');
      values.set(key, value);
    },
    removeItem: (key: string) => void values.delete(key),
  };
  // The browser's storage also lists its keys as properties.
  const keys = {
    ownKeys: () => [...values.keys()],
    getOwnPropertyDescriptor: () => ({ enumerable: true, configurable: true }),
  };
  vi.stubGlobal('localStorage', new Proxy(storage, keys));
  return values;
}
