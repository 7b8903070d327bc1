import { downloadStickerPack } from './cache/sticker-sync';
import { setPackInstalled } from './installed-packs';
import type { StickerPack } from './sticker-urls';

/** Downloads a pack and counts it as installed, unless there was nothing to have. What is missing comes later. */
export async function installStickerPack(pack: StickerPack): Promise<'installed' | 'partial' | 'unavailable'> {
  const { already, downloaded, failed } = await downloadStickerPack(pack);
  if (already + downloaded === 0) return 'unavailable';
  setPackInstalled(pack.folderName, true);
  return failed > 0 ? 'partial' : 'installed';
}
