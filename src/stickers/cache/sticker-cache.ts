/**
 * The copies of sticker files on this device, in a browser and on a phone alike. Nothing here fails: whoever asks for
 * an address gets one, in the worst case that of the sticker on the web.
 */

import { isNativeApp } from '../../platform/app-kind';
import { isRemoteUrl, remoteStickerUrl } from '../sticker-urls';
import { browserStickers } from './browser-stickers';
import { phoneStickers } from './phone-stickers';
import type { StickerStorageInfo, StickerStore } from './sticker-store';

export const stickerStore = (): StickerStore => (isNativeApp() ? phoneStickers : browserStickers);

/** The address of the copy, which is made if there is none. */
export async function getCachedStickerUrl(url: string): Promise<string> {
  const remote = remoteStickerUrl(url);
  if (!isRemoteUrl(remote)) return remote;
  return (
    (await stickerStore()
      .find(remote)
      .catch(() => undefined)) ?? remote
  );
}

/** The same if it is at hand, without waiting. */
export const peekCachedStickerUrl = (url: string): string | undefined => stickerStore().peek(remoteStickerUrl(url));

/** Makes a new copy in place of one that cannot be shown. */
export async function redownloadBrokenSticker(url: string): Promise<string | undefined> {
  const remote = remoteStickerUrl(url);
  return isRemoteUrl(remote)
    ? stickerStore()
        .renew(remote)
        .catch(() => undefined)
    : undefined;
}

/** Throws all copies away. */
export const clearStickerCache = (): Promise<void> => stickerStore().clear();

export const getStickerStorageInfo = (): Promise<StickerStorageInfo> => stickerStore().info();
