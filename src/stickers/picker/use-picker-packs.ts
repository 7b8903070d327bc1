/*
 * Merges the catalog and the user's own packs into one list for the picker. The list is rebuilt
 * only when the catalog, the own packs or the set of installed packs changes.
 */
import { useMemo } from 'react';
import { customPackToStickerPack, useCustomStickersStore } from '../custom-packs';
import { useInstalledStickerPacks } from '../installed-packs';
import { sortStickerPacks, type StickerPack } from '../sticker-urls';
import { useStickerCatalog } from '../use-sticker-catalog';

/** The packs to choose from. Packs on this device come first. */
export function usePickerPacks() {
  const { packs: catalog, isLoading } = useStickerCatalog();
  const custom = useCustomStickersStore(({ packs }) => packs);
  const installed = useInstalledStickerPacks();

  const packs = useMemo(() => {
    const all = [...sortStickerPacks(catalog), ...custom.map(customPackToStickerPack)];
    const isInstalled = ({ folderName }: StickerPack) => installed.has(folderName);
    // Two filters keep the order inside both groups: sorted catalog packs, then the user's own.
    return [...all.filter(isInstalled), ...all.filter((pack) => !isInstalled(pack))];
  }, [catalog, custom, installed]);
  return { packs, installed, isLoading, isOwn: (packId: string) => custom.some(({ id }) => id === packId) };
}
