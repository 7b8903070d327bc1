import { useQuery } from '@tanstack/react-query';
import { cachedStickerPacks, loadStickerPacks } from './sticker-catalog';
import type { StickerPack } from './sticker-urls';

const NO_PACKS: readonly StickerPack[] = [];

/** The catalog in its own order: first the stored one, then the latest one from the service. */
export function useStickerCatalog(): { packs: readonly StickerPack[]; isLoading: boolean } {
  const { data, isPending } = useQuery({
    queryKey: ['sticker-catalog'],
    queryFn: loadStickerPacks,
    placeholderData: cachedStickerPacks() ?? undefined,
  });
  return { packs: data ?? NO_PACKS, isLoading: isPending };
}
