/**
 * Stores the chosen files of unsent messages on this device, so that they survive a reload. They may have to wait until
 * their user signs in again, so nobody else can read them.
 */

import { sealContent, unsealContent } from '../core/cache/device-seal';
import { writeWithRoom } from '../core/cache/media-space';
import { createTaskQueue } from '../core/cache/task-queue';
import { openIndexedDb } from '../platform/browser/indexed-db';
import { isReadableFile, readNativeFile } from '../platform/phone/files';
import { holdPage, whileStoring } from '../platform/browser/page-hold';
import type { UploadItem } from './upload-store';

const DATABASE = 'talchat-upload-files';
const UPLOAD_FILE_STORE = 'files';
/** Larger files are not stored. After a reload, the user has to choose them again. */
const MAX_KEPT_UPLOAD_FILE_BYTES = 52_428_800;

interface StoredFile {
  uploadId: string;
  sealed: Blob;
  lastModified: number;
  updatedAt: number;
}

/** Older versions stored files in readable form. */
type FormerFile = Partial<StoredFile> & { blob?: Blob };

/** The files that were chosen in this page, by upload id. */
const pickedFiles = new Map<string, File>();

/**
 * Stores a file for its upload. Resolves when the file is stored or cannot be stored. The browser asks before it closes
 * the page, as long as only this page has the file.
 */
export async function keepUploadFile(uploadId: string, file: File): Promise<void> {
  pickedFiles.set(uploadId, file);
  void holdPage(true, uploadId);
  if (file.size > MAX_KEPT_UPLOAD_FILE_BYTES) return;
  try {
    await whileStoring(saveUploadFile(uploadId, file));
    void holdPage(false, uploadId);
  } catch {
    // Then the file lasts only as long as the page.
  }
}

/**
 * The file of an upload from the page, the device's storage or the phone. Null when the user has to choose it again.
 */
export async function resolveUploadFile(item: UploadItem): Promise<File | null> {
  const { uploadId, localFileReference, fileName, mimeType } = item;
  if (await hasLostFile(uploadId)) letGo(uploadId);
  const picked = pickedFiles.get(uploadId) ?? (await loadUploadFile(item).catch(() => null));
  if (picked) pickedFiles.set(uploadId, picked);
  if (picked || !localFileReference) return picked;
  return readNativeFile(localFileReference, fileName, mimeType).catch(() => null);
}

/** Whether this page can no longer read the file that the user chose. */
export async function hasLostFile(uploadId: string): Promise<boolean> {
  const picked = pickedFiles.get(uploadId);
  return picked !== undefined && !(await isReadableFile(picked));
}

/** The file, only if this page has it in memory. */
export const peekUploadFile = (uploadId: string): File | undefined => pickedFiles.get(uploadId);

/** Deletes a file from memory and from the device. */
export function forgetUploadFile(uploadId: string): void {
  letGo(uploadId);
  deleteUploadFile(uploadId).catch(() => {
    // The next start deletes remaining files.
  });
}

/** Called when the user leaves. Stored files wait for them. */
export const forgetPickedFiles = (): void => [...pickedFiles.keys()].forEach(letGo);

function letGo(uploadId: string): void {
  pickedFiles.delete(uploadId);
  void holdPage(false, uploadId);
}

/** Deletes files that belong to no message. They remain, for example, when the page closes at the wrong moment. */
export async function deleteLostFiles(readKnownIds: () => ReadonlySet<string>): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  const database = await openUploadFileDb();
  const storedIds = (await database.getAllKeys(UPLOAD_FILE_STORE)).map(String);
  // This must be read after the list of files, because a message is stored before its files.
  const knownIds = readKnownIds();
  for (const id of storedIds) if (!knownIds.has(id) && !pickedFiles.has(id)) await deleteUploadFile(id);
}

/**
 * Encrypting needs the whole file in memory, so the files of an album are stored one after the other. A file that is
 * deleted meanwhile must not be stored afterwards.
 */
const oneByOne = createTaskQueue();

const saveUploadFile = (uploadId: string, file: File): Promise<void> =>
  oneByOne(() => storeSealed(uploadId, file, file.lastModified));

async function storeSealed(uploadId: string, content: Blob, lastModified: number): Promise<void> {
  const sealed = await sealContent(await content.arrayBuffer());
  const record: StoredFile = { uploadId, sealed, lastModified, updatedAt: Date.now() };
  await writeWithRoom(async () => (await openUploadFileDb()).put(UPLOAD_FILE_STORE, record));
}

/** Seals the files that an older version has stored in readable form. */
export async function sealFormerFiles(): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  const database = await openUploadFileDb();
  const seal = async (uploadId: string) => {
    const stored = (await database.get(UPLOAD_FILE_STORE, uploadId)) as FormerFile | undefined;
    if (stored?.blob && !stored.sealed) await storeSealed(uploadId, stored.blob, stored.lastModified ?? Date.now());
  };
  for (const id of await database.getAllKeys(UPLOAD_FILE_STORE)) {
    await oneByOne(() => seal(String(id))).catch(() => {
      // The next sign-out tries again. Until then, the user can still send the file.
    });
  }
}

async function loadUploadFile({ uploadId, fileName, mimeType }: UploadItem): Promise<File | null> {
  const stored = (await (await openUploadFileDb()).get(UPLOAD_FILE_STORE, uploadId)) as FormerFile | undefined;
  const content = stored?.sealed ? await unsealContent(stored.sealed) : stored?.blob;
  if (!content) return null;
  const file = new File([content], fileName, { type: mimeType, lastModified: stored?.lastModified });
  return (await isReadableFile(file)) ? file : null;
}

const deleteUploadFile = (uploadId: string): Promise<void> =>
  oneByOne(async () => (await openUploadFileDb()).delete(UPLOAD_FILE_STORE, uploadId));

const openUploadFileDb = () => openIndexedDb(DATABASE, 1, [{ name: UPLOAD_FILE_STORE, keyPath: 'uploadId' }]);
