/** Copies whole packs to this device, and keeps the installed packs complete. */

import { customStickerPacks } from '../custom-packs';
import { readInstalledStickerPacks } from '../installed-packs';
import { loadStickerPacks } from '../sticker-catalog';
import { isRemoteUrl, remoteStickerUrl, resolveStickerUrl, type StickerPack } from '../sticker-urls';
import { pause } from '../../platform/browser/pause';
import { clearStickerCache, stickerStore } from './sticker-cache';
import { reasonOf, stickerLog } from './sticker-log';
import { NOTHING_SYNCED, type StickerItem, type StickerSyncResult } from './sticker-store';

/**
 * The wait in milliseconds between the two passes of downloadStickerPack.
 */
const SECOND_TRY_MS = 400;

/**
 * Shared by all calls in this module. It is tested and set with no await in between, so two calls
 * cannot both get past the test. downloadStickerPack does not look at it and can run next to a
 * full run.
 */
let isSyncing = false;

/** Downloads the missing stickers of the installed packs. While one run is active, further calls do nothing. */
export async function syncAllStickersInBackground(): Promise<StickerSyncResult> {
  if (isSyncing) {
    stickerLog('info', 'Sync already in progress — skipped');
    return NOTHING_SYNCED;
  }
  isSyncing = true;
  try {
    const installed = readInstalledStickerPacks();
    const packs = (await allPacks()).filter(({ folderName }) => installed.has(folderName));
    return await stickerStore().sync(itemsOf(packs));
  } catch (error) {
    stickerLog('error', `Sync error: ${reasonOf(error)}`);
    return NOTHING_SYNCED;
  } finally {
    // Runs after success and after an error alike. Otherwise one failed run would block every
    // later one until the page is loaded again.
    isSyncing = false;
  }
}

/** Downloads one pack, and retries failed stickers once. */
export async function downloadStickerPack(pack: StickerPack): Promise<StickerSyncResult> {
  const items = itemsOf([pack]);
  const first = await stickerStore().sync(items);
  if (first.failed === 0) return first;
  await pause(SECOND_TRY_MS);
  const { downloaded, failed } = await stickerStore().sync(items);
  // The second pass finds the files of the first one in place, so its own "already" would count
  // them twice; that number therefore stays from the first pass. With 3 already, 20 downloaded and
  // 8 failed, then 6 downloaded and 2 failed, the result is 3, 26 and 2.
  return { ...first, downloaded: first.downloaded + downloaded, failed };
}

export async function redownloadAllStickers(): Promise<StickerSyncResult> {
  await clearStickerCache();
  return syncAllStickersInBackground();
}

async function allPacks(): Promise<readonly StickerPack[]> {
  // A failed catalogue counts as an empty one, so the packs made by the user are still
  // synchronised.
  const catalog = await loadStickerPacks().catch((error: unknown) => {
    stickerLog('warn', `Manifest fetch failed: ${reasonOf(error)}`);
    return [];
  });
  return [...catalog, ...customStickerPacks()];
}

/** Every sticker once, with the first pack that has it. */
function itemsOf(packs: readonly StickerPack[]): StickerItem[] {
  const packIds = new Map<string, string>();
  for (const pack of packs) {
    for (const entry of pack.stickers) {
      const url = remoteStickerUrl(resolveStickerUrl(pack, entry));
      if (isRemoteUrl(url) && URL.canParse(url) && !packIds.has(url)) packIds.set(url, pack.folderName);
    }
  }
  return [...packIds].map(([url, packId]) => ({ url, packId }));
}
