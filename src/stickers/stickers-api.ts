import { asRecord } from '../core/text/values';
import { readStickerPack, STICKER_MANIFEST_URL, type StickerPack } from './sticker-urls';

const TIME_LIMIT_MS = 20_000;

/** The packs of the service in its own order. Empty packs are left out. */
export async function fetchStickerPacks(): Promise<StickerPack[]> {
  const reply = await fetch(STICKER_MANIFEST_URL, { signal: AbortSignal.timeout(TIME_LIMIT_MS) });
  if (!reply.ok) throw new Error('Sticker catalog unavailable');
  const { packs } = asRecord(await reply.json().catch(() => null));
  if (!Array.isArray(packs)) throw new Error('Invalid sticker catalog');
  return packs.flatMap((pack) => readStickerPack(pack) ?? []).filter(({ stickers }) => stickers.length > 0);
}
