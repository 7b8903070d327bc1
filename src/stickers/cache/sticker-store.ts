/** The functions that differ between browser and phone. All sticker addresses are absolute web addresses. */

export interface StickerStore {
  /** The address of the copy, only if it is available without waiting. */
  peek(url: string): string | undefined;
  /** The address of the copy. A missing copy is made first. Undefined when that fails. */
  find(url: string): Promise<string | undefined>;
  /** Deletes a copy that cannot be shown, and makes a new one. */
  renew(url: string): Promise<string | undefined>;
  /** Makes all missing copies. */
  sync(items: readonly StickerItem[]): Promise<StickerSyncResult>;
  clear(): Promise<void>;
  info(): Promise<StickerStorageInfo>;
}

/** A sticker and the folder name of its pack. */
export interface StickerItem {
  url: string;
  packId: string;
}

export interface StickerSyncResult {
  /** How many stickers were requested. */
  remote: number;
  already: number;
  downloaded: number;
  failed: number;
}

export const NOTHING_SYNCED: StickerSyncResult = { remote: 0, already: 0, downloaded: 0, failed: 0 };

export interface StickerStorageInfo {
  native: boolean;
  count: number;
  bytes: number;
  /** A description of the storage place for the user. */
  dir: string;
  /** 0 when there was no synchronisation yet. */
  lastSyncAt: number;
  lastSyncResult: StickerSyncResult | null;
}

export const DOWNLOADS_AT_ONCE = 4;
