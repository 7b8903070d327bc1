/** Lets the user choose files with the phone's picker, or a whole folder of pictures in a browser. */

import { originalMediaFilename } from '../core/text/file-names';
import { galleryMime } from '../core/text/mime-types';
import { isNativeApp } from '../platform/app-kind';
import { blobFromBase64, type PickedNativeFile, pickNativeFiles } from '../platform/phone/files';

/** A chosen file. Either the page has the file itself, or its path on the phone is known. */
export interface PickedAttachment {
  kind: 'photo' | 'video' | 'audio' | 'file';
  name: string;
  size: number;
  mime: string;
  file?: File;
  path?: string;
}

export type PickKind = 'image' | 'video' | 'audio' | 'any';

/** The kind of attachment for a file type. */
export function kindOfType(mime: string): PickedAttachment['kind'] {
  const [type] = mime.split('/');
  if (type === 'image') return 'photo';
  return type === 'video' || type === 'audio' ? type : 'file';
}

/** Opens the phone's file picker. Returns nothing in a browser, or when the user cancels. */
export async function pickNativeAttachments(kinds: readonly PickKind[]): Promise<PickedAttachment[]> {
  if (!isNativeApp()) return [];
  const filters = kinds.includes('any') ? [] : kinds.map((kind) => `${kind}/*`);
  try {
    const { files } = await pickNativeFiles(filters);
    return files.map(readPickedFile).filter((picked) => picked !== null);
  } catch (error) {
    if (/cancel|no file/i.test((error as Error | null)?.message ?? '')) return [];
    throw error;
  }
}

function readPickedFile({ name, mimeType, size, path, blob, data }: PickedNativeFile): PickedAttachment | null {
  const mime = mimeType || 'application/octet-stream';
  const about = { kind: kindOfType(mime), mime, name: originalMediaFilename(name || `file-${Date.now()}`, mime) };
  if (path) return { ...about, path, size: Number.isFinite(size) ? Number(size) : 0 };
  const content = blob ?? (data ? blobFromBase64(data, mime) : null);
  if (!content) return null;
  return { ...about, size: content.size, file: new File([content], about.name, { type: mime }) };
}

type FolderPicker = (options: object) => Promise<FileSystemDirectoryHandle>;
type WindowWithFolders = Window & { showDirectoryPicker?: FolderPicker };

/**
 * Whether the browser can open a whole folder. On touch screens this is off, because the system's own gallery is
 * better.
 */
export const canPickGalleryDirectory = (page: Window = window): boolean =>
  'showDirectoryPicker' in page && !isNativeApp() && page.matchMedia('(pointer: fine)').matches;

/** The photos and videos of a folder that the user chooses, sorted by name. */
export async function pickGalleryDirectory(page: Window = window): Promise<PickedAttachment[]> {
  const { showDirectoryPicker } = page as WindowWithFolders;
  if (!showDirectoryPicker) throw new Error('directory_picker_unavailable');
  // With this id, the browser opens the last chosen folder again.
  const options = { id: 'tavolen-media-gallery', mode: 'read', startIn: 'pictures' };
  const found = await collectMedia(await showDirectoryPicker.call(page, options));
  return found.toSorted((a, b) => byName.compare(a.name, b.name));
}

const byName = new Intl.Collator('ru', { numeric: true });

async function collectMedia(folder: FileSystemDirectoryHandle): Promise<PickedAttachment[]> {
  const found: PickedAttachment[] = [];
  for await (const entry of entriesOf(folder)) {
    if (entry.kind === 'directory') {
      found.push(...(await collectMedia(entry as FileSystemDirectoryHandle)));
      continue;
    }
    const mime = galleryMime(entry.name);
    // An unreadable file must not hide the rest of the folder.
    const file = mime && (await (entry as FileSystemFileHandle).getFile().catch(() => null));
    if (!file) continue;
    const { name, size, lastModified } = file;
    const typed = file.type ? file : new File([file], name, { type: mime, lastModified });
    found.push({ kind: kindOfType(mime), name, size, mime: typed.type, file: typed });
  }
  return found;
}

const entriesOf = (folder: FileSystemDirectoryHandle) =>
  (folder as unknown as { values: () => AsyncIterable<FileSystemHandle> }).values();
