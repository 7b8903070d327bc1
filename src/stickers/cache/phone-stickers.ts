/**
 * Sticker files on a phone. They are in the app's own folder, and an index tells which file belongs to which sticker.
 */

import { downloadProxyUrl } from '../../core/cache/media-addresses';
import { isRecent } from '../../core/is-recent';
import { runWorkers } from '../../core/run-workers';
import { entryOf } from '../../core/text/values';
import {
  createFolder,
  deleteFile,
  deleteFolder,
  downloadToFile,
  getFileUri,
  statFile,
  toWebViewFileUrl,
} from '../../platform/phone/files';
import { pause } from '../../platform/browser/pause';
import {
  noteIndexChange,
  peekStickerIndex,
  resetIndex,
  STICKER_FOLDER,
  stickerIndex,
  type StickerIndexEntry,
  writeIndex,
} from './sticker-index';
import { safeStickerPackId, shortNameOf, stickerFileLocation, stickerMimeType } from './sticker-location';
import { reasonOf, stickerLog } from './sticker-log';
import { DOWNLOADS_AT_ONCE, type StickerItem, type StickerStore } from './sticker-store';

/**
 * Each attempt tries the direct address and then the proxy, so a lost sticker costs up to six
 * downloads.
 */
const ATTEMPTS = 3;
/**
 * Multiplied by the number of the attempt: 300 ms after the first failure and 600 ms after the
 * second.
 */
const ATTEMPT_PAUSE_MS = 300;
/**
 * One day. Between full checks, a sync relies on the index and does not look at the files it
 * lists.
 */
const FULL_CHECK_EVERY_MS = 86_400_000;

/**
 * Running lookups by sticker address. An entry is removed when its lookup ends, whether it found a
 * file or not.
 */
const lookups = new Map<string, Promise<string | undefined>>();
/** The sticker address for each requested file path. */
const claims = new Map<string, string>();

export const phoneStickers: StickerStore = {
  // Answers from the loaded index alone. It is undefined before the index has been read, and it
  // does not check that the file still exists.
  peek(url) {
    const entry = entryOf(peekStickerIndex()?.entries ?? {}, url);
    return entry && toWebViewFileUrl(entry.uri);
  },

  find(url) {
    const running = lookups.get(url);
    if (running) return running;
    const lookup: Promise<string | undefined> = lookUp(url).finally(() => {
      // After a clearing, a newer lookup for the same address may be in the map. The older one
      // must not remove it when it ends.
      if (lookups.get(url) === lookup) lookups.delete(url);
    });
    lookups.set(url, lookup);
    return lookup;
  },

  async renew(url) {
    stickerLog('warn', `Re-downloading broken sticker: ${url}`);
    const entry = entryOf((await stickerIndex()).entries, url);
    // The entry has to go first. A broken picture can still have the right size, and then the
    // lookup would return the same file again.
    if (entry) await forget(entry);
    return phoneStickers.find(url);
  },

  async sync(items) {
    const { entries, meta } = await stickerIndex();
    const isFullCheck = !isRecent(meta.lastFullVerifyAt, FULL_CHECK_EVERY_MS);
    // A sticker without a valid address cannot have a file.
    const wanted = items.filter(({ url }) => stickerFileLocation(url));
    stickerLog('info', `Storage directory: ${await readFolder()}`);
    stickerLog('info', `Sync started${isFullCheck ? ' (with integrity check)' : ''}`);
    stickerLog('info', `Remote stickers found: ${wanted.length}`);

    const queue: StickerItem[] = [];
    for (const item of wanted) {
      const entry = entryOf(entries, item.url);
      // Normally an entry is enough to skip the sticker. In a full check, its file must also exist
      // with the recorded size.
      if (entry && (!isFullCheck || (await isIntact(entry)))) continue;
      if (entry) stickerLog('warn', `Corrupt/missing, re-queued: ${entry.fileName}`);
      queue.push(item);
    }
    const already = wanted.length - queue.length;
    stickerLog('info', `Already downloaded: ${already}`);
    stickerLog('info', `Download queue: ${queue.length}`);

    let downloaded = 0;
    await runWorkers(queue, DOWNLOADS_AT_ONCE, async (item) => {
      if (await download(item)) downloaded += 1;
    });
    // With 10 wanted stickers, 4 of them queued and 3 downloaded, this gives already 6, downloaded
    // 3 and failed 1.
    const result = { remote: wanted.length, already, downloaded, failed: queue.length - downloaded };

    // The cache may have been cleared meanwhile, which replaces the index.
    const now = Date.now();
    const current = (await stickerIndex()).meta;
    // Spreading false adds nothing, so the time of the last full check moves only when this sync
    // was one.
    Object.assign(current, { lastSyncAt: now, lastSyncResult: result }, isFullCheck && { lastFullVerifyAt: now });
    // Marks the index as changed, since writeIndex does nothing otherwise. The next call then
    // writes it without the usual delay.
    noteIndexChange();
    await writeIndex();
    stickerLog('info', `Sync finished: success=${downloaded} failed=${result.failed}`);
    return result;
  },

  async clear() {
    // Waits for a first read that may still be running. If it ended after the reset, it would put
    // the old index back in memory.
    await stickerIndex();
    lookups.clear();
    claims.clear();
    // The index file lies in this folder too. So the folder is deleted before the empty index is
    // written, not after.
    await deleteFolder('data', STICKER_FOLDER).catch(ignoreMissing);
    await resetIndex();
    stickerLog('warn', 'Sticker cache cleared (files + index)');
  },

  async info() {
    const { entries, meta } = await stickerIndex();
    // Count and size come from the index, not from the disk. An entry without a recorded size adds
    // 0 bytes.
    const files = Object.values(entries);
    return {
      native: true,
      count: files.length,
      bytes: files.reduce((sum, { fileSize }) => sum + (fileSize || 0), 0),
      dir: await readFolder(),
      lastSyncAt: meta.lastSyncAt,
      lastSyncResult: meta.lastSyncResult,
    };
  },
};

async function lookUp(url: string): Promise<string | undefined> {
  const entry = entryOf((await stickerIndex()).entries, url);
  if (entry && (await isIntact(entry))) {
    // This does not mark the index as changed, so the new time reaches the disk with the next
    // write for another reason.
    entry.lastUsedAt = Date.now();
    return toWebViewFileUrl(entry.uri);
  }
  if (entry) {
    stickerLog('warn', `Cached file missing, re-downloading: ${entry.fileName}`);
    await forget(entry);
  }
  const location = stickerFileLocation(url);
  // Without a valid location nothing is downloaded, and the undefined result lets the caller fall
  // back to the web address.
  return location ? download({ url, packId: location.packId }) : undefined;
}

/**
 * Downloads the file into the folder of its pack. Returns its address for the page, or undefined after the last
 * attempt.
 */
async function download({ url, packId }: StickerItem, attempt = 1): Promise<string | undefined> {
  const fileName = stickerFileLocation(url)?.fileName ?? shortNameOf(url);
  try {
    // A repeated attempt gets the same path again, because the claim already belongs to this
    // address.
    const path = await claimPath(url, `${STICKER_FOLDER}/packs/${safeStickerPackId(packId)}`, fileName);
    await createFolder('data', path.slice(0, path.lastIndexOf('/'))).catch(ignoreMissing);
    // The proxy is tried only when the direct download fails, and it writes to the same path.
    await downloadToFile(url, 'data', path).catch(() => downloadToFile(downloadProxyUrl(url, fileName), 'data', path));
    const { size, uri } = await statFile('data', path);
    // An empty file counts as a failed attempt and leads to the next one.
    if (size === 0) throw new Error('empty body');

    const now = Date.now();
    const mimeType = stickerMimeType(fileName);
    const entry = { remoteUrl: url, path, uri, fileName, packId, mimeType, fileSize: size };
    // The entry is added only after the file is on the phone and its size is known. The key is the
    // web address, so a repeated download replaces the earlier entry.
    (await stickerIndex()).entries[url] = { ...entry, downloadedAt: now, lastUsedAt: now };
    noteIndexChange();
    stickerLog('info', `Downloaded: pack=${packId} file=${fileName} path=${path} (${size} B)`);
    return toWebViewFileUrl(uri);
  } catch (error) {
    if (attempt < ATTEMPTS) {
      await pause(ATTEMPT_PAUSE_MS * attempt);
      return download({ url, packId }, attempt + 1);
    }
    const reason = reasonOf(error);
    stickerLog('error', `Failed: pack=${packId} file=${fileName} reason=${reason} (after ${ATTEMPTS} attempts)`);
    // Failure is a result here, not an exception, so the sync can count it and go on with the
    // other stickers.
    return undefined;
  }
}

/**
 * Different names can become the same after their special characters are removed. Then the second file gets another
 * name.
 */
async function claimPath(url: string, folder: string, fileName: string): Promise<string> {
  const { entries } = await stickerIndex();
  const path = `${folder}/${fileName}`;
  // Claims cover downloads that are not in the index yet, and entries cover files from earlier
  // sessions. If neither knows the path, it goes to this address.
  const owner = claims.get(path) ?? Object.values(entries).find((entry) => entry.path === path)?.remoteUrl ?? url;
  const free = owner === url ? path : `${folder}/${shortNameOf(url)}-${fileName}`;
  // There is no await between reading the claims and this line, so two downloads at the same time
  // cannot both take one path. If the first sticker holds "_/1.webp", the second gets its short
  // name and a hyphen in front of "1.webp".
  claims.set(free, url);
  return free;
}

/**
 * Compares sizes only, not contents. A file that cannot be read counts as size 0 and so as
 * damaged. Without a recorded size, any file that is not empty passes.
 */
async function isIntact({ path, fileSize }: StickerIndexEntry): Promise<boolean> {
  const size = await statFile('data', path).then(
    (file) => file.size,
    () => 0,
  );
  return size > 0 && (!fileSize || size === fileSize);
}

/**
 * The entry is removed even if deleting the file fails, so the next lookup downloads the sticker
 * again.
 */
async function forget({ remoteUrl, path }: StickerIndexEntry): Promise<void> {
  await deleteFile('data', path).catch(ignoreMissing);
  delete (await stickerIndex()).entries[remoteUrl];
  noteIndexChange();
}

/** The full path of the folder on the phone. */
const readFolder = (): Promise<string> =>
  getFileUri('data', STICKER_FOLDER).then(
    (uri) => uri.replace(/^file:\/\//, ''),
    () => `Directory.Data/${STICKER_FOLDER}`,
  );

function ignoreMissing(): void {
  // A missing file does not have to be deleted. If a folder cannot be created, writing the file fails anyway.
}
