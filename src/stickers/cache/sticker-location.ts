/** Finds the place of a sticker's file on a phone. The names come from outside, so special characters are removed. */

import { STICKER_ASSET_ORIGIN } from '../../config';
import { hashOf } from '../../core/text/hash';
import { entryOf } from '../../core/text/values';

interface StickerFileLocation {
  packId: string;
  fileName: string;
}

/** The folder for stickers from other hosts. */
const EXTERNAL_PACK = '_external';
const OWN_STICKER = /^\/assets\/images\/stickers\/([^/]+)\/([^/]+)$/i;
const EXTENSION = /\.(png|webp|gif|jpe?g|mp4|webm|svg)$/i;
const MAX_PACK_NAME = 80;

/** The folder and file name for an address. Null when the address is not encoded correctly. */
export function stickerFileLocation(url: string): StickerFileLocation | null {
  const address = URL.canParse(url, STICKER_ASSET_ORIGIN) ? new URL(url, STICKER_ASSET_ORIGIN) : null;
  const [, pack, file] = (address?.origin === STICKER_ASSET_ORIGIN && OWN_STICKER.exec(address.pathname)) || [];
  if (!pack || !file) return { packId: EXTERNAL_PACK, fileName: `${shortNameOf(url)}.${extensionOf(url)}` };
  try {
    const name = plainName(decodeURIComponent(file));
    const fileName = EXTENSION.test(name) ? name : `${name || 'sticker'}.${extensionOf(url)}`;
    return { packId: safeStickerPackId(decodeURIComponent(pack)), fileName };
  } catch {
    return null; // The address has a "%" without a valid code.
  }
}

/** The folder name of a pack. Two packs can get the same name. */
export function safeStickerPackId(packId: string): string {
  const name = plainName(packId).slice(0, MAX_PACK_NAME);
  return /^\.{0,2}$/.test(name) ? EXTERNAL_PACK : name;
}

export function stickerMimeType(fileName: string): string {
  const extension = EXTENSION.exec(fileName)?.[1]?.toLowerCase() ?? '';
  return entryOf(MIME_TYPES, extension) ?? 'application/octet-stream';
}

/** A short, constant name for an address. */
export const shortNameOf = (url: string): string => hashOf(url.split('')).toString(36);

const MIME_TYPES: Readonly<Record<string, string>> = {
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  mp4: 'video/mp4',
  webm: 'video/webm',
  svg: 'image/svg+xml',
};

const plainName = (text: string): string => text.replace(/[^\w.-]/g, '_').replace(/_+/g, '_');

const extensionOf = (url: string): string => EXTENSION.exec(url.split('?')[0] ?? '')?.[1]?.toLowerCase() ?? 'img';
