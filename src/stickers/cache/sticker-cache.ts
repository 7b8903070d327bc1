/**
 * The copies of sticker files on this device, for browsers and phones. These functions never fail: without a copy, they
 * return the sticker's address on the web.
 */

import { isNativeApp } from '../../platform/app-kind';
import { isRemoteUrl, remoteStickerUrl } from '../sticker-urls';
import { browserStickers } from './browser-stickers';
import { phoneStickers } from './phone-stickers';
import type { StickerStorageInfo, StickerStore } from './sticker-store';

export const stickerStore = (): StickerStore => (isNativeApp() ? phoneStickers : browserStickers);

/** The address of the copy. A missing copy is made first. */
export async function getCachedStickerUrl(url: string): Promise<string> {
  const remote = remoteStickerUrl(url);
  if (!isRemoteUrl(remote)) return remote;
  return (
    (await stickerStore()
      .find(remote)
      .catch(() => undefined)) ?? remote
  );
}

/** The address of the copy, only if it is available without waiting. */
export const peekCachedStickerUrl = (url: string): string | undefined => stickerStore().peek(remoteStickerUrl(url));

/** Replaces a copy that cannot be shown by a new one. */
export async function redownloadBrokenSticker(url: string): Promise<string | undefined> {
  const remote = remoteStickerUrl(url);
  return isRemoteUrl(remote)
    ? stickerStore()
        .renew(remote)
        .catch(() => undefined)
    : undefined;
}

/** Deletes all copies. */
export const clearStickerCache = (): Promise<void> => stickerStore().clear();

export const getStickerStorageInfo = (): Promise<StickerStorageInfo> => stickerStore().info();
