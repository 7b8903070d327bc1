/** What browser and phone each do in their own way. Every address is absolute and on the web. */

export interface StickerStore {
  /** The address of the copy if one is at hand, without waiting. */
  peek(url: string): string | undefined;
  /** The address of the copy, which is made if there is none; nothing when that fails. */
  find(url: string): Promise<string | undefined>;
  /** Throws the copy away, because it cannot be shown, and makes another one. */
  renew(url: string): Promise<string | undefined>;
  /** Makes the copies that are missing. */
  sync(items: readonly StickerItem[]): Promise<StickerSyncResult>;
  clear(): Promise<void>;
  info(): Promise<StickerStorageInfo>;
}

/** A sticker with the folder name of its pack. */
export interface StickerItem {
  url: string;
  packId: string;
}

export interface StickerSyncResult {
  /** How many were asked for. */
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
  /** Where the files are, in words. */
  dir: string;
  /** 0 for never. */
  lastSyncAt: number;
  lastSyncResult: StickerSyncResult | null;
}

export const DOWNLOADS_AT_ONCE = 4;
