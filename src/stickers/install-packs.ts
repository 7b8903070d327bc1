import { downloadStickerPack } from './cache/sticker-sync';
import { setPackInstalled } from './installed-packs';
import type { StickerPack } from './sticker-urls';

/** Downloads a pack and counts it as installed, unless there was nothing to have. What is missing comes later. */
export async function installStickerPack(pack: StickerPack): Promise<'installed' | 'partial' | 'unavailable'> {
  const { already, downloaded, failed } = await downloadStickerPack(pack);
  // Looking at a pack leaves copies of its first stickers here: these alone do not make it available.
  if (already + downloaded === 0 || (downloaded === 0 && failed > 0)) return 'unavailable';
  setPackInstalled(pack.folderName, true);
  return failed > 0 ? 'partial' : 'installed';
}
