import { create } from 'zustand';

interface StickerPackRequest {
  /** The folder name of the pack; none when it is not known. */
  packId?: string;
  /** Tells two requests for one pack apart. */
  requestId: number;
}

interface StickerPackRequestState {
  stickerPackRequest: StickerPackRequest | null;
  openStickerPack: (packId?: string) => void;
  clearStickerPackRequest: () => void;
}

/** By this a sticker in a chat asks the composer to show its pack. */
export const useStickerPackRequestStore = create<StickerPackRequestState>()((set) => ({
  stickerPackRequest: null,
  openStickerPack: (packId) => set({ stickerPackRequest: { packId, requestId: Date.now() + Math.random() } }),
  clearStickerPackRequest: () => set({ stickerPackRequest: null }),
}));

export const requestOpenStickerPack = (packId?: string): void =>
  useStickerPackRequestStore.getState().openStickerPack(packId);
