/** Files of the phone: chosen by the user, read in parts, stored in the app's folders. Browsers have none of this. */

import type { Directory } from '@capacitor/filesystem';
import { isNativeApp } from '../app-kind';
import { base64ToBytes } from '../browser/base64';
import { NativePermissionDeniedError } from '../browser/permissions';
import { loadShellPlugins } from './shell';
import { originalWebFetch } from './transfer';

/** A chosen file: either its path on the phone, or its content as a blob or base64 text. */
export interface PickedNativeFile {
  name?: string;
  mimeType?: string;
  size?: number;
  path?: string;
  blob?: Blob;
  data?: string;
}

/** `data` is private and permanent, the system may empty `cache`, and the user can open `documents`. */
type AppFolder = 'data' | 'cache' | 'documents';

/** The address by which the page can show a file of the phone. */
export function toWebViewFileUrl(path: string): string {
  const shell = (globalThis as { Capacitor?: { convertFileSrc?: (path: string) => string } }).Capacitor;
  return shell?.convertFileSrc?.(path) ?? path;
}

/** Opens the phone's file picker. Fails with a message that contains "cancel" if the user cancels. */
export async function pickNativeFiles(mimeFilters: string[]): Promise<{ files: PickedNativeFile[] }> {
  if (!isNativeApp()) throw new Error('File picker unavailable');
  const { FilePicker } = await loadShellPlugins();
  try {
    return await FilePicker.pick({ types: mimeFilters });
  } catch (error) {
    if ((error as { code?: string }).code === 'PERMISSION_DENIED') throw new NativePermissionDeniedError('files');
    throw error;
  }
}

/** Reads a whole file of the phone into the page. */
export async function readNativeFile(path: string, name: string, mimeType?: string): Promise<File> {
  const webFetch = originalWebFetch() ?? fetch;
  const response = await webFetch(toWebViewFileUrl(path));
  if (!response.ok) throw new Error(`Не удалось прочитать файл (${response.status})`);
  const blob = await response.blob();
  return new File([blob], name, { type: mimeType || blob.type || 'application/octet-stream' });
}

/** Reads a part of a file on the phone, so that the rest does not fill the page's memory. */
export async function readNativeFileSlice(
  path: string,
  offset: number,
  length: number,
  mimeType?: string,
): Promise<Blob> {
  const { Filesystem } = await loadFilesystem();
  return toBlob((await Filesystem.readFile({ path, offset, length })).data, mimeType);
}

/** False when the phone has lost a file: it may empty the cache, and an update of the app can move its folders. */
export const isOnPhone = (path: string): Promise<boolean> =>
  readNativeFileSlice(path, 0, 1).then(
    () => true,
    () => false,
  );

/** Reads a file from one of the app's folders. */
export async function readAppFile(folder: AppFolder, path: string, mimeType?: string): Promise<Blob> {
  const { Filesystem, directory } = await loadFolder(folder);
  return toBlob((await Filesystem.readFile({ path, directory })).data, mimeType);
}

export async function readTextFile(folder: AppFolder, path: string): Promise<string> {
  const { Filesystem, Encoding, directory } = await loadFolder(folder);
  const { data } = await Filesystem.readFile({ path, directory, encoding: Encoding.UTF8 });
  return typeof data === 'string' ? data : data.text();
}

/** Writes a text and creates missing folders. Returns the file's native address. */
export async function writeTextFile(folder: AppFolder, path: string, text: string): Promise<string> {
  const { Filesystem, Encoding, directory } = await loadFolder(folder);
  const written = await Filesystem.writeFile({ path, directory, data: text, encoding: Encoding.UTF8, recursive: true });
  return written.uri;
}

/** Appends to a text file, so that a long text never has to be in memory as a whole. */
export async function appendToTextFile(folder: AppFolder, path: string, text: string): Promise<void> {
  const { Filesystem, Encoding, directory } = await loadFolder(folder);
  await Filesystem.appendFile({ path, directory, data: text, encoding: Encoding.UTF8 });
}

/** Creates a folder and its parents, if they do not exist. */
export async function createFolder(folder: AppFolder, path: string): Promise<void> {
  const { Filesystem, directory } = await loadFolder(folder);
  const isThere = await Filesystem.stat({ path, directory }).then(
    ({ type }) => type === 'directory',
    () => false,
  );
  if (!isThere) await Filesystem.mkdir({ path, directory, recursive: true });
}

/** Downloads an address directly into a file. The folder must exist. */
export async function downloadToFile(
  url: string,
  folder: AppFolder,
  path: string,
  headers?: Record<string, string>,
): Promise<void> {
  const { Filesystem, directory } = await loadFolder(folder);
  const { FileTransfer } = await import('@capacitor/file-transfer');
  const { uri } = await Filesystem.getUri({ path, directory });
  await FileTransfer.downloadFile({ url, path: uri, headers });
}

/** The size and native address of a file. Fails if the file does not exist. */
export async function statFile(folder: AppFolder, path: string): Promise<{ size: number; uri: string }> {
  const { Filesystem, directory } = await loadFolder(folder);
  const { size, uri } = await Filesystem.stat({ path, directory });
  return { size, uri };
}

/** The native address of a file or folder, even if it does not exist. */
export async function getFileUri(folder: AppFolder, path: string): Promise<string> {
  const { Filesystem, directory } = await loadFolder(folder);
  return (await Filesystem.getUri({ path, directory })).uri;
}

export async function deleteFile(folder: AppFolder, path: string): Promise<void> {
  const { Filesystem, directory } = await loadFolder(folder);
  await Filesystem.deleteFile({ path, directory });
}

/** Deletes a folder with everything in it. */
export async function deleteFolder(folder: AppFolder, path: string): Promise<void> {
  const { Filesystem, directory } = await loadFolder(folder);
  await Filesystem.rmdir({ path, directory, recursive: true });
}

/** Decodes base64 text into a blob. */
export function blobFromBase64(base64: string, mimeType?: string): Blob {
  return new Blob([base64ToBytes(base64)], { type: mimeType || 'application/octet-stream' });
}

const toBlob = (data: string | Blob, mimeType?: string) =>
  typeof data === 'string' ? blobFromBase64(data, mimeType) : data;

async function loadFilesystem() {
  if (!isNativeApp()) throw new Error('Files of the phone are unavailable');
  return import('@capacitor/filesystem');
}

async function loadFolder(folder: AppFolder) {
  const { Filesystem, Encoding, Directory } = await loadFilesystem();
  const directories: Record<AppFolder, Directory> = {
    data: Directory.Data,
    cache: Directory.Cache,
    documents: Directory.Documents,
  };
  return { Filesystem, Encoding, directory: directories[folder] };
}

/** False when the user has moved, changed or deleted a file since the page got it. */
export const isReadableFile = (file: File): Promise<boolean> =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    );
