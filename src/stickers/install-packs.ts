import { downloadStickerPack } from './cache/sticker-sync';
import { setPackInstalled } from './installed-packs';
import type { StickerPack } from './sticker-urls';

/**
 * Downloads a pack and marks it as installed, unless nothing could be downloaded. Missing stickers are downloaded
 * later.
 */
export async function installStickerPack(pack: StickerPack): Promise<'installed' | 'partial' | 'unavailable'> {
  const { already, downloaded, failed } = await downloadStickerPack(pack);
  // The preview of a pack leaves copies of its first stickers. These alone do not make the pack available.
  if (already + downloaded === 0 || (downloaded === 0 && failed > 0)) return 'unavailable';
  setPackInstalled(pack.folderName, true);
  return failed > 0 ? 'partial' : 'installed';
}
