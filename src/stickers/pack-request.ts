import { create } from 'zustand';

interface StickerPackRequest {
  /** The folder name of the pack. Missing when the pack is unknown. */
  packId?: string;
  /** Different for two requests for the same pack. */
  requestId: number;
}

interface StickerPackRequestState {
  stickerPackRequest: StickerPackRequest | null;
  openStickerPack: (packId?: string) => void;
  clearStickerPackRequest: () => void;
}

/** Lets a sticker in a chat ask the composer to show its pack. */
export const useStickerPackRequestStore = create<StickerPackRequestState>()((set) => ({
  stickerPackRequest: null,
  openStickerPack: (packId) => set({ stickerPackRequest: { packId, requestId: Date.now() + Math.random() } }),
  clearStickerPackRequest: () => set({ stickerPackRequest: null }),
}));

export const requestOpenStickerPack = (packId?: string): void =>
  useStickerPackRequestStore.getState().openStickerPack(packId);
