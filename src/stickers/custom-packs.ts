/** Packs that the user has made on this device. */

import { create } from 'zustand';
import { recordsOf } from '../core/text/values';
import { oncePerRecord } from '../core/text/once-per-record';
import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';
import { isRemoteUrl, normalizeStickerPack, type StickerPack } from './sticker-urls';

interface CustomStickerPack {
  id: string;
  name: string;
  /** Addresses on the web. */
  stickers: string[];
}

interface CustomStickersState {
  packs: readonly CustomStickerPack[];
  /** Returns the new pack, or null when none of the addresses is valid. */
  addPack: (name: string, urls: readonly string[]) => CustomStickerPack | null;
  removePack: (id: string) => void;
}

/**
 * Has to stand above the store: creating the store calls readPacks at once, which needs this key.
 */
const CUSTOM_PACKS_KEY = 'chat-custom-sticker-packs';

export const useCustomStickersStore = create<CustomStickersState>()((set, get) => {
  // Both changes go through here, so that the state on screen and the stored text stay equal.
  const save = (packs: readonly CustomStickerPack[]) => {
    set({ packs });
    storeLocalValue(CUSTOM_PACKS_KEY, JSON.stringify(packs));
  };
  return {
    packs: readPacks(),
    addPack(name, urls) {
      const stickers = urls.map((url) => url.trim()).filter(isRemoteUrl);
      // Leaves before save, so a rejected list changes neither the state nor the storage.
      if (stickers.length === 0) return null;
      const pack = { id: `custom_${Date.now().toString(36)}`, name: name.trim() || 'Мои стикеры', stickers };
      save([...get().packs, pack]);
      return pack;
    },
    removePack(id) {
      save(get().packs.filter((pack) => pack.id !== id));
    },
  };
});

/** The user's own packs in the format of all other packs. */
export const customStickerPacks = (): StickerPack[] =>
  useCustomStickersStore.getState().packs.map(customPackToStickerPack);

/**
 * The id takes the place of the folder name, which is how the list of installed packs refers to a
 * pack. customStickerPacks reads this constant only when it is called, so it may be defined
 * further down.
 */
export const customPackToStickerPack = oncePerRecord(({ id, name, stickers }: CustomStickerPack): StickerPack =>
  normalizeStickerPack({
    name,
    folderName: id,
    preview: stickers[0] ?? '',
    priority: false,
    system: false,
    external: true,
    stickers,
  }),
);

function readPacks(): CustomStickerPack[] {
  // Stored data can have any shape. A record without a text id or a list of stickers is dropped,
  // and the rest is repaired: { id: 'a', name: null, stickers: ['x', 5] } becomes { id: 'a', name:
  // '', stickers: ['x'] }.
  return recordsOf(readLocalJson(CUSTOM_PACKS_KEY)).flatMap(({ id, name, stickers }) =>
    typeof id === 'string' && Array.isArray(stickers)
      ? [{ id, name: String(name ?? ''), stickers: stickers.filter((url) => typeof url === 'string') }]
      : [],
  );
}
