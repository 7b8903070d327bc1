/** The sticker packs there are. The last list seen stays on this device and stands in when there is no other. */

import { oncePerRecord } from '../core/text/once-per-record';
import { readLocalJson, storeLocalValue } from '../platform/local-storage';
import { customStickerPacks } from './custom-packs';
import { readInstalledStickerPacks } from './installed-packs';
import { readStickerPack, resolveStickerUrl, sortStickerPacks, type StickerPack, stickerUrlKey } from './sticker-urls';
import { fetchStickerPacks } from './stickers-api';

const CATALOG_KEY = 'tavochat:sticker-catalog:v1';

let cached = readCachedPacks();
let loading: Promise<readonly StickerPack[]> | undefined;
let catalogOfMessages: Promise<StickerPack[]> | undefined;

/** The last catalog seen, if there ever was one. */
export const cachedStickerPacks = (): readonly StickerPack[] | null => cached;

/** Takes a new catalog. Installed packs that it no longer lists stay, behind the others. */
function setCachedStickerPacks(packs: readonly StickerPack[]): readonly StickerPack[] {
  const installed = readInstalledStickerPacks();
  const listed = new Set(packs.map(({ folderName }) => folderName));
  const kept = (cached ?? []).filter(({ folderName }) => installed.has(folderName) && !listed.has(folderName));
  cached = [...packs, ...kept];
  storeLocalValue(CATALOG_KEY, JSON.stringify(cached));
  return cached;
}

/** Asks for the catalog; fails only when there is not even an old one. */
export function loadStickerPacks(): Promise<readonly StickerPack[]> {
  loading ??= refreshCatalog().finally(() => {
    loading = undefined;
  });
  return loading;
}

/** Every pack that a received sticker can belong to. The catalog is asked for once; a failure is not remembered. */
export async function loadAllStickerPacks(): Promise<StickerPack[]> {
  catalogOfMessages ??= fetchStickerPacks();
  const packs = await catalogOfMessages.catch(() => {
    catalogOfMessages = undefined;
    return cached ?? [];
  });
  return [...sortStickerPacks(packs), ...customStickerPacks()];
}

/** Whether a sticker is one of the packs known here. Only those are kept on this device. */
export function isKnownSticker(url: string): boolean {
  const key = stickerUrlKey(url);
  return [...(cached ?? []), ...customStickerPacks()].some((pack) => stickerKeysOf(pack).has(key));
}

/** By what the stickers of a pack are told from others. */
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
