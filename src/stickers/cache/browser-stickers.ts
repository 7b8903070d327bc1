/**
 * Sticker files in a browser. They are stored as responses and shown by object URLs, which last as long as the page.
 */

import { downloadProxyUrl } from '../../core/cache/media-addresses';
import { runWorkers } from '../../core/run-workers';
import { stickerLog } from './sticker-log';
import { DOWNLOADS_AT_ONCE, type StickerStore, type StickerSyncResult } from './sticker-store';

export const STICKER_CACHE = 'chat-stickers-v1';
/** Only a few stickers are loaded at a time, so requests without an answer would stop all others. */
const TIME_LIMIT_MS = 20_000;
const SIZE_HEADER = 'X-Sticker-Size';

const objectUrls = new Map<string, string>();
const lookups = new Map<string, Promise<Blob | undefined>>();
/** Grows with every clearing. Downloads that began before it are not kept. */
let generation = 0;
let lastSync: { at: number; result: StickerSyncResult | null } = { at: 0, result: null };

export const browserStickers: StickerStore = {
  peek: (url) => objectUrls.get(url),
  find: (url) => findObjectUrl(url, 'force-cache'),

  async renew(url) {
    const broken = objectUrls.get(url);
    objectUrls.delete(url);
    if (broken) URL.revokeObjectURL(broken);
    await (await openStorage())?.delete(url).catch(() => false);
    // The browser's own cache may have the same broken file.
    return findObjectUrl(url, 'reload');
  },

  async sync(items) {
    const storage = await openStorage();
    const stored = new Set((await storage?.keys())?.map(({ url }) => url));
    const missing = items.filter(({ url }) => !stored.has(new URL(url).href));
    let downloaded = 0;
    await runWorkers(missing, DOWNLOADS_AT_ONCE, async ({ url }) => {
      if (await findFile(url, 'force-cache')) downloaded += 1;
      else stickerLog('warn', `Could not cache sticker: ${url}`);
    });
    const already = items.length - missing.length;
    const result = { remote: items.length, already, downloaded, failed: missing.length - downloaded };
    lastSync = { at: Date.now(), result };
    return result;
  },

  async clear() {
    generation += 1;
    await Promise.allSettled(lookups.values());
    lookups.clear();
    for (const objectUrl of objectUrls.values()) URL.revokeObjectURL(objectUrl);
    objectUrls.clear();
    lastSync = { at: 0, result: null };
    if (await openStorage()) await caches.delete(STICKER_CACHE);
  },

  async info() {
    const replies = (await (await openStorage())?.matchAll()) ?? [];
    const sizes = replies.map(({ headers }) => Number(headers.get(SIZE_HEADER)) || 0);
    return {
      native: false,
      count: sizes.length,
      bytes: sizes.reduce((sum, size) => sum + size, 0),
      dir: 'Кэш браузера',
      lastSyncAt: lastSync.at,
      lastSyncResult: lastSync.result,
    };
  },
};

async function findObjectUrl(url: string, mode: RequestCache): Promise<string | undefined> {
  const startedIn = generation;
  const file = objectUrls.has(url) ? undefined : await findFile(url, mode);
  // Another view may have created an object URL for this file meanwhile.
  if (file && !objectUrls.has(url) && startedIn === generation) objectUrls.set(url, URL.createObjectURL(file));
  return objectUrls.get(url);
}

/** The stored file. If there is none, it is downloaded and stored. Simultaneous requests share one download. */
function findFile(url: string, mode: RequestCache): Promise<Blob | undefined> {
  const running = lookups.get(url);
  if (running) return running;
  const lookup: Promise<Blob | undefined> = lookUp(url, mode)
    .catch(() => undefined) // Without a working storage, there is no copy.
    .finally(() => {
      if (lookups.get(url) === lookup) lookups.delete(url);
    });
  lookups.set(url, lookup);
  return lookup;
}

async function lookUp(url: string, mode: RequestCache): Promise<Blob | undefined> {
  const startedIn = generation;
  const storage = await openStorage();
  if (!storage) return undefined;
  const stored = await storage.match(url);
  if (stored) return stored.blob();

  const file = await download(url, mode);
  if (!file || startedIn !== generation) return undefined;
  const headers = { 'Content-Type': file.type || 'application/octet-stream', [SIZE_HEADER]: String(file.size) };
  await storage.put(url, new Response(file, { headers }));
  return file;
}

/** Downloads from the sticker's own host, or else through our host. */
async function download(url: string, mode: RequestCache): Promise<Blob | undefined> {
  const own = await fetchFile(url, { cache: mode, credentials: 'omit' });
  return own ?? fetchFile(proxyUrl(url), { cache: 'no-store', credentials: 'same-origin' });
}

async function fetchFile(url: string, request: RequestInit): Promise<Blob | undefined> {
  try {
    const reply = await fetch(url, { ...request, signal: AbortSignal.timeout(TIME_LIMIT_MS) });
    const file = reply.ok ? await reply.blob() : undefined;
    // Some hosts answer with an HTML page when a file is missing.
    return file?.size && !file.type.startsWith('text/') ? file : undefined;
  } catch {
    return undefined;
  }
}

const proxyUrl = (url: string): string => downloadProxyUrl(url, new URL(url).pathname.split('/').pop() || 'sticker');

/** Undefined when the browser does not let pages store files. */
async function openStorage(): Promise<Cache | undefined> {
  try {
    return await caches.open(STICKER_CACHE);
  } catch {
    return undefined;
  }
}
