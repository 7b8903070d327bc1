/** The picked files of unsent messages, kept on this device so that a reload does not lose them. */

import { openIndexedDb } from '../platform/indexed-db';
import { readNativeFile } from '../platform/files';
import type { UploadItem } from './upload-store';

const DATABASE = 'talchat-upload-files';
const UPLOAD_FILE_STORE = 'files';
/** Larger ones are not copied: they have to be chosen again. */
const MAX_KEPT_UPLOAD_FILE_BYTES = 52_428_800;

interface StoredFile {
  uploadId: string;
  blob: Blob;
  name: string;
  type: string;
  lastModified: number;
  updatedAt: number;
}

/** The files that were picked on this page, by upload. */
const pickedFiles = new Map<string, File>();

/** Keeps a file for its upload. Resolves when it would survive a reload, or is known not to. */
export async function keepUploadFile(uploadId: string, file: File): Promise<void> {
  pickedFiles.set(uploadId, file);
  if (file.size > MAX_KEPT_UPLOAD_FILE_BYTES) return;
  try {
    await saveUploadFile(uploadId, file, file.name);
  } catch {
    // The file then lasts as long as the page.
  }
}

/** The file of an upload: from this page, from the device, or from the phone; nothing when it has to be chosen again. */
export async function resolveUploadFile(item: UploadItem): Promise<File | null> {
  const { uploadId, localFileReference, fileName, mimeType } = item;
  const picked = pickedFiles.get(uploadId) ?? (await loadUploadFile(uploadId).catch(() => null));
  if (picked) pickedFiles.set(uploadId, picked);
  if (picked || !localFileReference) return picked;
  return readNativeFile(localFileReference, fileName, mimeType).catch(() => null);
}

/** The file if this page has it already. */
export const peekUploadFile = (uploadId: string): File | undefined => pickedFiles.get(uploadId);

/** Lets go of a file, here and on the device. */
export function forgetUploadFile(uploadId: string): void {
  pickedFiles.delete(uploadId);
  deleteUploadFile(uploadId).catch(() => {
    // What stays behind goes with the next start.
  });
}

/** Another person uses the page; what is stored on the device waits for its owner. */
export const forgetPickedFiles = (): void => pickedFiles.clear();

/** Deletes what belongs to no message any more, for instance because the page was closed at the wrong moment. */
export async function deleteLostFiles(readKnownIds: () => ReadonlySet<string>): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  const database = await openUploadFileDb();
  const storedIds = (await database.getAllKeys(UPLOAD_FILE_STORE)).map(String);
  // Read after the files: a message is stored before its files are.
  const knownIds = readKnownIds();
  for (const id of storedIds) if (!knownIds.has(id) && !pickedFiles.has(id)) await deleteUploadFile(id);
}

async function saveUploadFile(uploadId: string, file: File, name: string): Promise<void> {
  const { type, lastModified } = file;
  const record: StoredFile = { uploadId, blob: file, name, type, lastModified, updatedAt: Date.now() };
  await (await openUploadFileDb()).put(UPLOAD_FILE_STORE, record);
}

async function loadUploadFile(uploadId: string): Promise<File | null> {
  const stored = (await (await openUploadFileDb()).get(UPLOAD_FILE_STORE, uploadId)) as StoredFile | undefined;
  if (!stored?.blob) return null;
  const { blob, name, type, lastModified } = stored;
  return new File([blob], name || `upload-${uploadId}`, { type: type || blob.type, lastModified });
}

async function deleteUploadFile(uploadId: string): Promise<void> {
  await (await openUploadFileDb()).delete(UPLOAD_FILE_STORE, uploadId);
}

const openUploadFileDb = () => openIndexedDb(DATABASE, 1, [{ name: UPLOAD_FILE_STORE, keyPath: 'uploadId' }]);
