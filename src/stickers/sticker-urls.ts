/** The data of sticker packs, and the addresses of their files. */

import { STICKER_ASSET_ORIGIN } from '../config';
import { getApiBase } from '../core/connection/bases';
import { entryOf, isRecord } from '../core/text/values';
import { isNativeApp } from '../platform/app-kind';

export interface StickerPack {
  /** The id of the pack. It is used to install, remember and request the pack. */
  folderName: string;
  name: string;
  /** Addresses, or file names in the pack's folder. */
  stickers: string[];
  preview?: string;
  priority?: boolean;
  system?: boolean;
  external?: boolean;
  /** The search phrases of each sticker. The key is its entry, its address or its file name. */
  phrases?: Record<string, string[]>;
}

/** A single sticker. */
export interface Sticker {
  id: string;
  url: string;
  packId: string;
  name: string;
  phrases: string[];
}

/** Browsers get the catalog from the web host, the phone shell gets it from the service. */
export const STICKER_MANIFEST_URL = isNativeApp() ? `${getApiBase()}/stickers/packs` : '/api/stickers';
const CATALOG_BASE = STICKER_MANIFEST_URL.slice(0, STICKER_MANIFEST_URL.lastIndexOf('/'));

/** Reads a pack from outside. Undefined when the data is invalid. */
export function readStickerPack(value: unknown): StickerPack | undefined {
  if (!isRecord(value) || typeof value.folderName !== 'string' || typeof value.name !== 'string') return undefined;
  const stickers = Array.isArray(value.stickers) ? value.stickers.filter((entry) => typeof entry === 'string') : [];
  const preview = typeof value.preview === 'string' ? value.preview : undefined;
  return normalizeStickerPack({ ...value, folderName: value.folderName, name: value.name, preview, stickers });
}

/** The pack without repeated stickers. */
export const normalizeStickerPack = (pack: StickerPack): StickerPack => ({
  ...pack,
  stickers: uniqueStickerUrls(pack.stickers),
});

/** Sorts packs by importance, then by name. Only the settings use another order. */
export const sortStickerPacks = (packs: readonly StickerPack[]): StickerPack[] =>
  packs.toSorted((a, b) => weightOf(b) - weightOf(a) || a.name.localeCompare(b.name));

/** The address of a pack's entry. */
export function resolveStickerUrl({ folderName }: Pick<StickerPack, 'folderName'>, entry: string): string {
  const text = entry.trim();
  if (!text || /^(?:[a-z][a-z\d+.-]*:|\/)/i.test(text)) return text;
  if (/^\.\.?\//.test(text)) return resolveInCatalog(text);
  return joinPath(CATALOG_BASE, text.includes('/') ? text : joinPath(folderName, text));
}

export const stickersOf = (pack: StickerPack): Sticker[] =>
  pack.stickers.map((entry, index) => stickerOfPack(pack, entry, index));

function stickerOfPack(pack: StickerPack, entry: string, index: number): Sticker {
  const url = resolveStickerUrl(pack, entry);
  const fileName = url.split(/[?#]/)[0]?.split('/').pop() ?? '';
  return {
    id: `${pack.folderName}:${index + 1}`,
    url,
    packId: pack.folderName,
    name: url.slice(url.lastIndexOf('/') + 1) || String(index + 1),
    phrases: [entry, url, fileName].flatMap((key) => phrasesUnder(pack, key)),
  };
}

/** The picture for the whole pack. */
export const packPictureUrl = (pack: StickerPack): string =>
  resolveStickerUrl(pack, pack.preview || (pack.stickers[0] ?? ''));

/** Removes repeated entries. Files on the sticker host are compared by their path only. */
function uniqueStickerUrls(entries: readonly string[]): string[] {
  const byKey = new Map<string, string>();
  for (const entry of entries.map((text) => text.trim()).filter(Boolean)) {
    const key = keyOfEntry(entry);
    if (!byKey.has(key)) byKey.set(key, entry);
  }
  return [...byKey.values()];
}

/** Video stickers repeat without sound. */
export const isVideoStickerUrl = (url: string): boolean => /\.(?:mp4|webm)(?=$|[?#])/i.test(url);

/** The absolute address of a sticker. Anything that is neither a web address nor an absolute path stays unchanged. */
export function remoteStickerUrl(url: string): string {
  if (url.startsWith('//')) return `https:${url}`;
  if (!url.startsWith('/')) return url;
  return (isNativeApp() ? STICKER_ASSET_ORIGIN : location.origin) + url;
}

export const isRemoteUrl = (url: string): boolean => /^https?:\/\//i.test(url);

/** The same file on the sticker host. Empty when it cannot be there. */
export function stickerRemoteAssetFallback(url: string): string {
  const path = url.trim();
  return path.startsWith(ASSETS) ? STICKER_ASSET_ORIGIN + path : '';
}

/** The same file on the page's own host. Empty when it cannot be there. */
export function stickerLocalAssetFallback(url: string): string {
  const text = url.trim();
  if (text.startsWith(ASSETS)) return text;
  const address = URL.canParse(text) ? new URL(text) : null;
  return address?.origin === STICKER_ASSET_ORIGIN && address.pathname.startsWith(ASSETS) ? pathOf(address) : '';
}

/** A key for comparing addresses of stickers. The page's own host and the sticker host count as the same. */
export function stickerUrlKey(url: string): string {
  if (!url || !URL.canParse(url, location.origin)) return url;
  const address = new URL(url, location.origin);
  const isOwn = address.origin === location.origin || address.origin === STICKER_ASSET_ORIGIN;
  return isOwn ? address.pathname + address.search : address.href;
}

const ASSETS = '/assets/';

const pathOf = ({ pathname, search, hash }: URL): string => pathname + search + hash;

const weightOf = ({ priority, system }: StickerPack): number => {
  if (priority) return 2;
  return system ? 1 : 0;
};

function phrasesUnder({ phrases }: StickerPack, key: string): string[] {
  const found: unknown = isRecord(phrases) ? entryOf(phrases, key) : undefined;
  return Array.isArray(found) ? found.filter((phrase) => typeof phrase === 'string') : [];
}

function keyOfEntry(entry: string): string {
  if (!URL.canParse(entry, STICKER_ASSET_ORIGIN)) return entry;
  const address = new URL(entry, STICKER_ASSET_ORIGIN);
  const isAsset = address.origin === STICKER_ASSET_ORIGIN && address.pathname.startsWith(ASSETS);
  return isAsset ? pathOf(address) : address.href;
}

function resolveInCatalog(path: string): string {
  const address = new URL(path, new URL(`${CATALOG_BASE}/`, location.origin));
  return address.origin === location.origin ? pathOf(address) : address.href;
}

const joinPath = (base: string, path: string): string => `${base.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`;
