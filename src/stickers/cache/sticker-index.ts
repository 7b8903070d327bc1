/** The index of sticker files on a phone. It is read once, and written shortly after each change. */

import { isRecord } from '../../core/text/values';
import { isNativeApp } from '../../platform/app-kind';
import { deleteFolder, getFileUri, readTextFile, writeTextFile } from '../../platform/phone/files';
import { reasonOf, stickerLog } from './sticker-log';
import type { StickerSyncResult } from './sticker-store';

export const STICKER_FOLDER = 'stickers';
const INDEX_FILE = `${STICKER_FOLDER}/index.json`;
/** The folder of an older version of the app. */
const OLD_FOLDER = 'tav-chat/stickers';
const WRITE_DELAY_MS = 1500;

export interface StickerIndexEntry {
  remoteUrl: string;
  /** The path within the app's folder. */
  path: string;
  /** The address of the file on the phone. */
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
  /** The key is the sticker's address on the web. */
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

/** The shared index. Call `noteIndexChange` after changing it. */
export const stickerIndex = (): Promise<StickerIndex> => (loading ??= loadIndex());

/** The index without waiting. Undefined until it has been read. */
export const peekStickerIndex = (): StickerIndex | undefined => loaded;

export function noteIndexChange(): void {
  isDirty = true;
  timer ??= setTimeout(() => void writeIndex(), WRITE_DELAY_MS);
}

/** Writes the changes at once. */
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

/** Starts with an empty index. */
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
    // Most devices no longer have this folder.
  });
  loaded = index;
  return index;
}

/** An app update can move the app's folder. So the addresses of the files are computed again. */
async function readEntries(stored: Record<string, unknown>): Promise<Record<string, StickerIndexEntry>> {
  const folder = await getFileUri('data', STICKER_FOLDER);
  const entries = Object.entries(stored).filter((pair): pair is [string, StickerIndexEntry] => isEntry(pair[1]));
  return Object.fromEntries(
    entries.map(([url, entry]) => [url, { ...entry, uri: folder + entry.path.slice(STICKER_FOLDER.length) }]),
  );
}

const isEntry = (value: unknown): boolean =>
  isRecord(value) && typeof value.path === 'string' && value.path.startsWith(`${STICKER_FOLDER}/`);
