import { downloadStickerPack } from './cache/sticker-sync';
import { setPackInstalled } from './installed-packs';
import type { StickerPack } from './sticker-urls';

/**
 * Downloads a pack and marks it as installed, unless nothing could be downloaded. Missing stickers are downloaded
 * later.
 */
export async function installStickerPack(pack: StickerPack): Promise<'installed' | 'partial' | 'unavailable'> {
  const { already, downloaded, failed } = await downloadStickerPack(pack);
  // The preview of a pack leaves copies of its first stickers, so a few copies do not make the pack available. After an
  // earlier installation, most stickers are there.
  if (downloaded === 0 && (already === 0 || already < failed)) return 'unavailable';
  setPackInstalled(pack.folderName, true);
  return failed > 0 ? 'partial' : 'installed';
}
