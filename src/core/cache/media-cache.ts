/**
 * Copies of photos, voice messages and other media on this device, handed out as object URLs. Nothing here fails: in
 * the worst case, the caller gets the given address back.
 */

import { DIRECT_API } from '../../config';
import { hasCacheStorage } from '../../platform/browser/cache-storage';
import { getAuthTokenSync } from '../account/auth-token';
import { isPageOver } from '../page-end';
import { runWorkers } from '../run-workers';
import { isLocalMedia, proxiedMediaUrl, resolveMediaUrl, shouldWarmMedia } from './media-addresses';
import { deleteMediaCopies } from './media-copies';
import { limitMediaSpace, PAGE_MEDIA_CACHE } from './media-space';

const MAX_ITEM_BYTES = 32 * 1024 * 1024;
/** Only a few files are loaded at a time, so requests without an answer would stop all others. */
const TIME_LIMIT_MS = 60_000;

const objectUrls = new Map<string, string>();
/** Includes the URLs of replaced copies, because a view may still show them. */
const madeObjectUrls = new Set<string>();
const downloads = new Map<string, Promise<string>>();

/** The address of the local copy, if it is in memory. Does not wait. */
export function peekCachedMediaUrl(url?: string | null): string | undefined {
  if (!url) return undefined;
  if (isLocalMedia(url)) return url;
  const mediaUrl = cacheableUrl(url);
  return mediaUrl && objectUrls.get(mediaUrl);
}

/** The address of the stored copy, or `url` itself if there is none. Downloads nothing. */
export async function getCachedMediaUrl(url: string): Promise<string> {
  const mediaUrl = cacheableUrl(url);
  if (!mediaUrl) return url;
  const held = objectUrls.get(mediaUrl);
  if (held) return held;
  try {
    const cache = await caches.open(PAGE_MEDIA_CACHE);
    const stored = await cache.match(mediaUrl);
    if (!stored || declaredSize(stored) > MAX_ITEM_BYTES) return url;
    const blob = await stored.blob();
    // Another view may have opened the same copy in the meantime.
    return objectUrls.get(mediaUrl) ?? (isKeepable(blob) ? holdObjectUrl(mediaUrl, blob) : url);
  } catch {
    return url;
  }
}

/** Downloads the media again, stores the copy and returns its address. */
export function refreshCachedMediaUrl(url: string, { forceProxy = false } = {}): Promise<string> {
  const mediaUrl = cacheableUrl(url);
  if (!mediaUrl) return Promise.resolve(url);

  const key = downloadKey(mediaUrl, forceProxy);
  const running = downloads.get(key);
  if (running) return running;

  // A download that was removed from the list is no longer wanted, and its result is not kept.
  const isWanted = () => downloads.get(key) === download;
  const download: Promise<string> = downloadMedia(mediaUrl, forceProxy, isWanted)
    .catch(() => undefined)
    .then((objectUrl) => objectUrl ?? objectUrls.get(mediaUrl) ?? url)
    .finally(() => {
      if (isWanted()) downloads.delete(key);
    });
  downloads.set(key, download);
  return download;
}

/**
 * Keeps a file that this device has just uploaded as the copy of its new address. `objectUrl` already shows the file;
 * the cache owns it from now on. Returns false when the file is too large.
 */
export function adoptMediaCopy(url: string, objectUrl: string, blob: Blob): boolean {
  const mediaUrl = cacheableUrl(url);
  if (!mediaUrl || !isKeepable(blob)) return false;
  objectUrls.set(mediaUrl, objectUrl);
  madeObjectUrls.add(objectUrl);
  if (shouldWarmMedia(mediaUrl)) void storeCopy(mediaUrl, blob);
  return true;
}

/** Forgets the local copy of one file, for instance because it cannot be played. */
export async function invalidateCachedMediaUrl(url: string): Promise<void> {
  const mediaUrl = cacheableUrl(url);
  if (!mediaUrl) return;
  objectUrls.delete(mediaUrl);
  downloads.delete(downloadKey(mediaUrl, false));
  downloads.delete(downloadKey(mediaUrl, true));
  try {
    await (await caches.open(PAGE_MEDIA_CACHE)).delete(mediaUrl);
  } catch {
    // If the storage refuses this deletion, it will refuse the next read too.
  }
}

/** Downloads the media of a list of messages in advance, except videos, sound and documents. */
export async function warmMediaCache(urls: readonly (string | null | undefined)[], workers = 6): Promise<void> {
  const distinct = [...new Set(urls.filter((url): url is string => Boolean(url)))];
  await runWorkers(distinct, workers, async (url) => {
    if (shouldWarmMedia(url) && !peekCachedMediaUrl(url)) await refreshCachedMediaUrl(url);
  });
}

/** Forgets all copies, also those that this page shows. */
export async function clearMediaCache(): Promise<void> {
  for (const objectUrl of madeObjectUrls) URL.revokeObjectURL(objectUrl);
  madeObjectUrls.clear();
  objectUrls.clear();
  downloads.clear();
  await deleteMediaCopies();
}

async function downloadMedia(
  mediaUrl: string,
  forceProxy: boolean,
  isWanted: () => boolean,
): Promise<string | undefined> {
  const source = proxiedMediaUrl(mediaUrl, forceProxy);
  const isProxied = source !== mediaUrl;
  const token = !isProxied && new URL(source).origin === new URL(DIRECT_API).origin ? getAuthTokenSync() : null;

  const reply = await fetch(source, {
    cache: forceProxy ? 'reload' : 'force-cache',
    credentials: isProxied ? 'same-origin' : 'omit',
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  });
  if (!reply.ok || reply.type === 'opaque' || !isMediaType(reply) || declaredSize(reply) > MAX_ITEM_BYTES) {
    await reply.body?.cancel();
    return undefined;
  }
  const blob = await reply.blob();
  if (!isKeepable(blob) || !isWanted()) return undefined;
  await storeCopy(mediaUrl, blob);
  return isWanted() ? holdObjectUrl(mediaUrl, blob) : undefined;
}

async function storeCopy(mediaUrl: string, blob: Blob): Promise<void> {
  if (isPageOver()) return; // The copies of the user who leaves are being deleted.
  const headers = { 'Content-Type': blob.type, 'Content-Length': String(blob.size) };
  try {
    await (await caches.open(PAGE_MEDIA_CACHE)).put(mediaUrl, new Response(blob, { headers }));
    void limitMediaSpace();
  } catch {
    // With a full storage, the next start downloads the file again.
  }
}

function holdObjectUrl(mediaUrl: string, blob: Blob): string {
  const objectUrl = URL.createObjectURL(blob);
  objectUrls.set(mediaUrl, objectUrl);
  madeObjectUrls.add(objectUrl);
  return objectUrl;
}

/** The absolute address under which media are kept. Undefined for files of this device, and when there is no cache. */
function cacheableUrl(url: string): string | undefined {
  if (!hasCacheStorage() || isLocalMedia(url)) return undefined;
  return resolveMediaUrl(url)?.href;
}

const downloadKey = (mediaUrl: string, forceProxy: boolean) => `${mediaUrl}:${forceProxy ? 'proxy' : 'direct'}`;
const declaredSize = (reply: Response) => Number(reply.headers.get('Content-Length') ?? 0);
const isKeepable = (blob: Blob) => blob.size > 0 && blob.size <= MAX_ITEM_BYTES;

/** Keeps error pages out of the cache. */
function isMediaType(reply: Response): boolean {
  const type = reply.headers.get('Content-Type');
  return !type || /^((image|audio|video)\/|application\/octet-stream)/i.test(type);
}
