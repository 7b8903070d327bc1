/**
 * The catalog of sticker packs. The last known catalog is stored on this device and used when a new one is not
 * available.
 */

import { oncePerRecord } from '../core/text/once-per-record';
import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';
import { customStickerPacks } from './custom-packs';
import { readInstalledStickerPacks } from './installed-packs';
import { readStickerPack, resolveStickerUrl, sortStickerPacks, type StickerPack, stickerUrlKey } from './sticker-urls';
import { fetchStickerPacks } from './stickers-api';

const CATALOG_KEY = 'tavochat:sticker-catalog:v1';

let cached = readCachedPacks();
let loading: Promise<readonly StickerPack[]> | undefined;
let catalogOfMessages: Promise<StickerPack[]> | undefined;

/** The last known catalog. Null when there never was one. */
export const cachedStickerPacks = (): readonly StickerPack[] | null => cached;

/** Stores a new catalog. Installed packs that are no longer in it stay at its end. */
function setCachedStickerPacks(packs: readonly StickerPack[]): readonly StickerPack[] {
  const installed = readInstalledStickerPacks();
  const listed = new Set(packs.map(({ folderName }) => folderName));
  const kept = (cached ?? []).filter(({ folderName }) => installed.has(folderName) && !listed.has(folderName));
  cached = [...packs, ...kept];
  storeLocalValue(CATALOG_KEY, JSON.stringify(cached));
  return cached;
}

/** Loads the catalog. Fails only when there is no stored one either. */
export function loadStickerPacks(): Promise<readonly StickerPack[]> {
  loading ??= refreshCatalog().finally(() => {
    loading = undefined;
  });
  return loading;
}

/**
 * All packs that can contain a received sticker. The catalog is loaded once. After a failure, the next call tries
 * again.
 */
export async function loadAllStickerPacks(): Promise<StickerPack[]> {
  catalogOfMessages ??= fetchStickerPacks();
  const packs = await catalogOfMessages.catch(() => {
    catalogOfMessages = undefined;
    return cached ?? [];
  });
  return [...sortStickerPacks(packs), ...customStickerPacks()];
}

/** Whether a sticker belongs to a known pack. Only such stickers are kept on this device. */
export function isKnownSticker(url: string): boolean {
  const key = stickerUrlKey(url);
  return [...(cached ?? []), ...customStickerPacks()].some((pack) => stickerKeysOf(pack).has(key));
}

/** The keys of a pack's stickers, for comparing addresses. */
export const stickerKeysOf = oncePerRecord(
  (pack: StickerPack) => new Set(pack.stickers.map((entry) => stickerUrlKey(resolveStickerUrl(pack, entry)))),
);

async function refreshCatalog(): Promise<readonly StickerPack[]> {
  try {
    return setCachedStickerPacks(await fetchStickerPacks());
  } catch (error) {
    if (cached) return cached;
    throw error;
  }
}

function readCachedPacks(): readonly StickerPack[] | null {
  const stored = readLocalJson(CATALOG_KEY);
  return Array.isArray(stored) ? stored.flatMap((pack) => readStickerPack(pack) ?? []) : null;
}
