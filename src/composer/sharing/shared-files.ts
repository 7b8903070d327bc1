/**
 * Content that other apps share into a chat. Files are read only from the places where the phone puts shared content.
 */

import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { getFileUri, readAppFile } from '../../platform/phone/files';
import { emitAppEvent } from '../../core/events';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { asRecord, recordsOf, toText } from '../../core/text/values';
import { type PickedAttachment, kindOfType } from '../../upload/pick-attachments';
import { describeFile } from '../attaching/pending-attachments';

/** The phone's description of a shared file. */
interface SharedFileRef {
  /** An address, or a path in the shell's cache folder. */
  path: string;
  name: string;
  size: number;
  mime: string;
}

/** Shared content that waits for the composer of its chat. */
export interface PendingComposerShare {
  chatId: string;
  text: string;
  files: SharedFileRef[];
  /** Different for two shares of the same content. */
  shareKey: string;
  /** The id of the user who has chosen the chat. */
  ownerId: string | null;
}

const keyOf = (chatId: string) => `chat-pending-composer-share:${chatId}`;

/** Passes content to the composer of a chat. If the composer is not open, the content waits. */
export function passToComposer(chatId: string, text: string, files: SharedFileRef[]): void {
  const shareKey = `share-${Date.now()}-${Math.random().toString(36).slice(2)}`;
  const share: PendingComposerShare = { chatId, text: text.trim(), files, shareKey, ownerId: getSignedInUserId() };
  storeLocalValue(keyOf(chatId), JSON.stringify(share));
  emitAppEvent('chat-share-to-composer', share);
}

/** Returns the waiting content for a chat's composer and removes it. */
export function takePendingShare(chatId: string): PendingComposerShare | null {
  const { text, files, shareKey, ownerId } = asRecord(readLocalJson(keyOf(chatId)));
  storeLocalValue(keyOf(chatId), null);
  if (!shareKey || ownerId !== getSignedInUserId()) return null;
  return {
    chatId,
    text: toText(text) ?? '',
    files: recordsOf(files).map(readFileRef),
    shareKey: String(shareKey),
    ownerId: String(ownerId),
  };
}

export const readFileRef = ({ path, name, size, mime, mimeType }: Record<string, unknown>): SharedFileRef => ({
  path: toText(path) ?? '',
  name: toText(name) || 'file',
  size: Number(size) || 0,
  mime: toText(mime ?? mimeType) || 'application/octet-stream',
});

/** The files that still exist on the phone, in their order. */
export async function readSharedNativeFiles(files: readonly SharedFileRef[]): Promise<PickedAttachment[]> {
  if (files.length === 0) return [];
  const cacheFolder = await getFileUri('cache', '');
  const found = await Promise.all(files.map((file) => readShared(file, cacheFolder).catch(() => null)));
  return found.filter((file) => file !== null);
}

async function readShared({ path, name, size, mime }: SharedFileRef, cacheFolder: string) {
  const place = placeOfSharedFile(path, cacheFolder);
  if (!place) return null;
  if (!place.isInCache) return { kind: kindOfType(mime), name, size, mime, path: place.path };
  const content = await readAppFile('cache', place.path, mime);
  return content.size > 0 ? describeFile(new File([content], name, { type: mime })) : null;
}

/**
 * The place of a shared file: an address, or a path in the shell's cache folder. Another app chooses the path, so it
 * must not lead to the app's own files. Only two kinds are accepted: files that the shell has put into this folder, and
 * files that the other app offers itself.
 */
export function placeOfSharedFile(path: string, cacheFolder: string): { path: string; isInCache: boolean } | null {
  if (/^content:\/\//i.test(path)) return { path, isInCache: false };
  if (!/^[a-z][a-z0-9+.-]*:\/\//i.test(path)) {
    const isInside = path !== '' && !path.startsWith('/') && !path.split(/[\\/]/).includes('..');
    return isInside ? { path, isInCache: true } : null;
  }
  if (!URL.canParse(path)) return null;
  // The shell's own server adds a prefix to file paths. The URL has already resolved ".." in the path.
  const file = decodePath(new URL(path).pathname.replace(/^\/_capacitor_file_(?=\/)/, ''));
  const folder = decodePath(new URL(cacheFolder).pathname).replace(/\/*$/, '/');
  const isInside = file.startsWith(folder) && !file.split('/').includes('..');
  return isInside ? { path: `file://${file}`, isInCache: false } : null;
}

function decodePath(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return '';
  }
}
