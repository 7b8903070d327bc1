/**
 * Keeps the copies of media on this device small, so that there is always room for what exists only here. The page and
 * the service worker each have a cache of their own.
 */

import { isRecent } from '../is-recent';

export const PAGE_MEDIA_CACHE = 'chat-media-v2';
export const WORKER_MEDIA_CACHE = 'talchat-media-v1';

const MIB = 1024 * 1024;
/** Each cache may take this share of the space that the browser gives the app, but never more than the second figure. */
const SHARE = 0.05;
const MOST_BYTES = 256 * MIB;
/** After a clean-up there is room for new copies, so that the next one is not due at once. */
const KEPT_SHARE = 0.8;
const LOOK_EVERY_MS = 60_000;
/** What each cache gives back when the device is full. Unsent files have up to 50 MiB. */
const FREED_BYTES = 64 * MIB;

let lookedAt = -Infinity;

/** Call this after storing a copy. Now and then, it deletes the oldest copies beyond the limit. */
export async function limitMediaSpace(): Promise<void> {
  if (isRecent(lookedAt, LOOK_EVERY_MS)) return;
  lookedAt = Date.now();
  try {
    const { quota = Infinity, usage = Infinity } = await navigator.storage.estimate();
    const limit = Math.min(MOST_BYTES, quota * SHARE);
    // Measuring every copy takes a moment, and is not needed while the whole app is that small.
    if (usage > limit) await shrinkCaches((total) => (total > limit ? limit * KEPT_SHARE : total));
  } catch {
    // A browser that cannot measure its storage clears it on its own.
  }
}

/** Writes something that exists only on this device. If the device is full, the oldest copies of media make room. */
export async function writeWithRoom<T>(write: () => Promise<T>): Promise<T> {
  // Deleted copies take up space as long as the page shows them. So the second step deletes all copies.
  for (const sizeFor of [(total: number) => total - FREED_BYTES, () => 0]) {
    try {
      return await write();
    } catch (error) {
      if (!isFull(error)) throw error;
      await shrinkCaches(sizeFor).catch(() => {
        // Then the next attempt tells whether there is room.
      });
    }
  }
  return write();
}

/** Some browsers only say that the transaction was aborted. */
const isFull = (error: unknown): boolean =>
  error instanceof Error && ['QuotaExceededError', 'AbortError'].includes(error.name);

async function shrinkCaches(sizeFor: (total: number) => number): Promise<void> {
  for (const name of [PAGE_MEDIA_CACHE, WORKER_MEDIA_CACHE]) {
    if (await caches.has(name)) await shrink(await caches.open(name), sizeFor);
  }
}

/** Deletes the oldest copies until the rest is small enough. A cache lists its copies in the order of storing. */
async function shrink(cache: Cache, sizeFor: (total: number) => number): Promise<void> {
  const copies: { request: Request; bytes: number }[] = [];
  for (const request of await cache.keys()) copies.push({ request, bytes: await sizeOf(await cache.match(request)) });
  let total = copies.reduce((sum, { bytes }) => sum + bytes, 0);
  const wanted = sizeFor(total);
  for (const { request, bytes } of copies) {
    if (total <= wanted) return;
    await cache.delete(request);
    total -= bytes;
  }
}

/** Reads or closes the copy, because an open copy takes up space even after its deletion. */
async function sizeOf(copy: Response | undefined): Promise<number> {
  const declared = Number(copy?.headers.get('Content-Length'));
  if (!declared) return (await copy?.arrayBuffer())?.byteLength ?? 0;
  await copy?.body?.cancel();
  return declared;
}
