import { isBrowserOnline } from '../core/api/online';
import { warmMediaCache } from '../core/cache/media-cache';
import { runWhenIdle } from '../platform/browser/idle';
import { storeLocalValue } from '../platform/browser/local-storage';
import { EMOJI_ASSET_BASE } from '../ui/look/EmojiPicture';
import { syncAllStickersInBackground } from './cache/sticker-sync';

/** The most common emoji, mainly those for reactions. */
const PRELOAD_EMOJI_CODES = [
  '1f44d 2764-fe0f 1f525 1f602 1f44f 1f622 1f62e 1f621',
  '1f4af 1f64f 1f62d 1f60a 1f60e 1f614 1f912 1f595',
].flatMap((line) => line.split(' '));

const EMOJIS_AT_ONCE = 4;
const IDLE_LIMIT_MS = 8000;
const PAUSE_MS = 4000;
/** Shows the support that this device has finished the preloading. */
const PRELOADED_KEY = 'assets-preloaded-v';
const PRELOADED_VERSION = '4';

let isPreloaded = false;

/**
 * Loads the pictures of common emoji. Later, when the page is idle, it loads the new catalog and the missing stickers
 * of installed packs. Runs once in a page.
 */
export function preloadStartupAssets(): void {
  if (isPreloaded) return;
  isPreloaded = true;
  const pictures = PRELOAD_EMOJI_CODES.map((code) => `${location.origin}${EMOJI_ASSET_BASE}/${code}.png`);
  void warmMediaCache(pictures, EMOJIS_AT_ONCE);
  runWhenIdle(() => setTimeout(() => void refreshStickers(), PAUSE_MS), IDLE_LIMIT_MS, IDLE_LIMIT_MS);
}

async function refreshStickers(): Promise<void> {
  if (!isBrowserOnline()) return;
  await syncAllStickersInBackground();
  storeLocalValue(PRELOADED_KEY, PRELOADED_VERSION);
}
