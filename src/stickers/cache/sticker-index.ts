/** The list of sticker files on a phone. It is read once and written a moment after it has changed. */

import { isRecord } from '../../core/text/values';
import { isNativeApp } from '../../platform/app-kind';
import { deleteFolder, getFileUri, readTextFile, writeTextFile } from '../../platform/files';
import { reasonOf, stickerLog } from './sticker-log';
import type { StickerSyncResult } from './sticker-store';

export const STICKER_FOLDER = 'stickers';
const INDEX_FILE = `${STICKER_FOLDER}/index.json`;
/** Where an older version of the app kept them. */
const OLD_FOLDER = 'tav-chat/stickers';
const WRITE_DELAY_MS = 1500;

export interface StickerIndexEntry {
  remoteUrl: string;
  /** In the app's folder. */
  path: string;
  /** The file's own address. */
  uri: string;
  fileName: string;
  packId: string;
  mimeType: string;
  fileSize: number;
  downloadedAt: number;
  lastUsedAt: number;
}

interface StickerIndex {
  version: 1;
  meta: { lastSyncAt: number; lastFullVerifyAt: number; lastSyncResult: StickerSyncResult | null };
  /** By the sticker's address on the web. */
  entries: Record<string, StickerIndexEntry>;
}

const emptyIndex = (): StickerIndex => ({
  version: 1,
  meta: { lastSyncAt: 0, lastFullVerifyAt: 0, lastSyncResult: null },
  entries: {},
});

let loading: Promise<StickerIndex> | undefined;
let loaded: StickerIndex | undefined;
let isDirty = false;
let timer: ReturnType<typeof setTimeout> | undefined;

/** The index itself: whoever changes it tells so. */
export const stickerIndex = (): Promise<StickerIndex> => (loading ??= loadIndex());

/** The same without waiting, once it has been read. */
export const peekStickerIndex = (): StickerIndex | undefined => loaded;

export function noteIndexChange(): void {
  isDirty = true;
  timer ??= setTimeout(() => void writeIndex(), WRITE_DELAY_MS);
}

/** Writes what has changed, without waiting any longer. */
export async function writeIndex(): Promise<void> {
  clearTimeout(timer);
  timer = undefined;
  if (!isDirty || !isNativeApp()) return;
  isDirty = false;
  try {
    await writeTextFile('data', INDEX_FILE, JSON.stringify(await stickerIndex()));
  } catch (error) {
    isDirty = true;
    stickerLog('error', `Index persist failed: ${reasonOf(error)}`);
  }
}

/** Begins with an empty list, as after the first start. */
export async function resetIndex(): Promise<void> {
  loaded = emptyIndex();
  loading = Promise.resolve(loaded);
  isDirty = true;
  await writeIndex();
}

async function loadIndex(): Promise<StickerIndex> {
  const index = emptyIndex();
  try {
    const stored: unknown = JSON.parse(await readTextFile('data', INDEX_FILE));
    if (isRecord(stored) && isRecord(stored.entries)) {
      if (isRecord(stored.meta)) Object.assign(index.meta, stored.meta);
      index.entries = await readEntries(stored.entries);
      const count = Object.keys(index.entries).length;
      stickerLog('info', `Index loaded: ${count} stickers ready from local storage`);
    }
  } catch {
    stickerLog('info', 'No sticker index yet (fresh install) — will build on first sync');
  }
  deleteFolder('data', OLD_FOLDER).catch(() => {
    // Hardly anybody has it still.
  });
  loaded = index;
  return index;
}

/** An update of the app may have moved its folder, so the files' own addresses are made anew. */
async function readEntries(stored: Record<string, unknown>): Promise<Record<string, StickerIndexEntry>> {
  const folder = await getFileUri('data', STICKER_FOLDER);
  const entries = Object.entries(stored).filter((pair): pair is [string, StickerIndexEntry] => isEntry(pair[1]));
  return Object.fromEntries(
    entries.map(([url, entry]) => [url, { ...entry, uri: folder + entry.path.slice(STICKER_FOLDER.length) }]),
  );
}

const isEntry = (value: unknown): boolean =>
  isRecord(value) && typeof value.path === 'string' && value.path.startsWith(`${STICKER_FOLDER}/`);
