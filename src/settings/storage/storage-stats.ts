/** Measures the data that the app keeps on this device. */

import { storedDraftKeys } from '../../composer/draft-storage';
import { localKeys, readLocalValue } from '../../platform/browser/local-storage';
import { getStickerStorageInfo } from '../../stickers/cache/sticker-cache';

export interface StorageStats {
  /** The bytes that the browser counts for this app, and its limit. */
  used: number;
  quota: number;
  /** Whether the browser keeps the data when the device runs out of space. Null when the browser does not say. */
  persisted: boolean | null;
  stickerCount: number;
  stickerBytes: number;
  localStorageBytes: number;
  localStorageKeys: number;
  draftCount: number;
  draftBytes: number;
  cacheCount: number;
  cacheNames: readonly string[];
  /** Null when the browser cannot list its databases. */
  indexedDbCount: number | null;
  indexedDbNames: readonly string[];
  deviceMemoryGb: number | null;
  jsHeapUsed: number | null;
  jsHeapLimit: number | null;
}

/** Local storage needs two bytes for each character. */
const BYTES_OF_CHARACTER = 2;

/** Measures all kinds of storage at the same time. Unreadable values count as unknown or zero. */
export async function collectStorageStats(): Promise<StorageStats> {
  const [estimate, persisted, cacheNames, databases, stickers] = await Promise.all([
    attempt(() => navigator.storage.estimate(), {}),
    attempt<boolean | null>(() => navigator.storage.persisted(), null),
    attempt(() => caches.keys(), []),
    listDatabases(),
    attempt(getStickerStorageInfo, null),
  ]);
  const keys = localKeys('');
  const drafts = storedDraftKeys();
  const heap = scriptHeap();
  return {
    used: estimate.usage ?? 0,
    quota: estimate.quota ?? 0,
    persisted,
    stickerCount: stickers?.count ?? 0,
    stickerBytes: stickers?.bytes ?? 0,
    localStorageBytes: sizeOf(keys),
    localStorageKeys: keys.length,
    draftCount: drafts.length,
    draftBytes: sizeOf(drafts),
    cacheCount: cacheNames.length,
    cacheNames,
    indexedDbCount: databases?.length ?? null,
    indexedDbNames: databases ?? [],
    deviceMemoryGb: (navigator as { deviceMemory?: number }).deviceMemory ?? null,
    jsHeapUsed: heap?.usedJSHeapSize ?? null,
    jsHeapLimit: heap?.jsHeapSizeLimit ?? null,
  };
}

/** The names of the databases; null when the browser cannot list them. */
export async function listDatabases(): Promise<string[] | null> {
  if (typeof indexedDB === 'undefined' || typeof indexedDB.databases !== 'function') return null;
  const databases = await attempt(() => indexedDB.databases(), []);
  return databases.map(({ name }) => name || 'без имени');
}

/** The memory of the page's scripts. Some browsers do not tell it. */
export const scriptHeap = () =>
  (performance as { memory?: { usedJSHeapSize: number; jsHeapSizeLimit: number } }).memory ?? null;

const UNITS = [
  { name: 'GB', bytes: 1024 ** 3, decimals: 2 },
  { name: 'MB', bytes: 1024 ** 2, decimals: 1 },
  { name: 'KB', bytes: 1024, decimals: 1 },
];

/** A size in technical notation, for example "1.5 KB". */
export function formatStorageBytes(bytes = 0): string {
  const unit = UNITS.find((candidate) => bytes >= candidate.bytes);
  return unit ? `${(bytes / unit.bytes).toFixed(unit.decimals)} ${unit.name}` : `${bytes} B`;
}

const sizeOf = (keys: readonly string[]): number =>
  keys.reduce((sum, key) => sum + (key.length + (readLocalValue(key)?.length ?? 0)) * BYTES_OF_CHARACTER, 0);

async function attempt<T>(ask: () => Promise<T>, unknown: T): Promise<T> {
  try {
    return await ask();
  } catch {
    return unknown;
  }
}
