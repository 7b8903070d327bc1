/** What other apps share into a chat: taken from the places where the phone hands such things over, and nowhere else. */

import { readLocalJson, storeLocalValue } from '../../platform/local-storage';
import { getFileUri, readAppFile } from '../../platform/files';
import { emitAppEvent } from '../../core/events';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { asRecord, recordsOf, toText } from '../../core/text/values';
import { type PickedAttachment, kindOfType } from '../../upload/pick-attachments';
import { describeFile } from '../attaching/pending-attachments';

/** A shared file as the phone describes it. */
export interface SharedFileRef {
  /** An address, or a place in the shell's cache folder. */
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
  /** Tells apart two shares of the same content. */
  shareKey: string;
  /** Who has chosen the chat. */
  ownerId: string | null;
}

const keyOf = (chatId: string) => `chat-pending-composer-share:${chatId}`;

/** Hands content to the composer of a chat, now or as soon as there is one. */
export function passToComposer(chatId: string, text: string, files: SharedFileRef[]): void {
  const shareKey = `share-${Date.now()}-${Math.random().toString(36).slice(2)}`;
  const share: PendingComposerShare = { chatId, text: text.trim(), files, shareKey, ownerId: getSignedInUserId() };
  storeLocalValue(keyOf(chatId), JSON.stringify(share));
  emitAppEvent('chat-share-to-composer', share);
}

/** What waits for a chat's composer; it is handed out once. */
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

/** The files that the phone still has, in order. */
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
 * Where a shared file lies: at an address, or in the shell's cache folder. Another app names the path, so it must not
 * lead to the app's own files: only what the shell has put into that folder counts, by whatever scheme, and what the
 * other app offers itself.
 */
export function placeOfSharedFile(path: string, cacheFolder: string): { path: string; isInCache: boolean } | null {
  if (/^content:\/\//i.test(path)) return { path, isInCache: false };
  if (!/^[a-z][a-z0-9+.-]*:\/\//i.test(path)) {
    const isInside = path !== '' && !path.startsWith('/') && !path.split(/[\\/]/).includes('..');
    return isInside ? { path, isInCache: true } : null;
  }
  if (!URL.canParse(path)) return null;
  // The shell's own server shows files below a prefix. Steps back have been resolved with the address.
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
