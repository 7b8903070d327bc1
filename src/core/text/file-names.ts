import { mimeExtension } from './mime-types';

const FORBIDDEN = /[\\/:*?"<>|]/g;

/** The name without characters that some file system forbids; may be empty. */
export const cleanFileName = (name: string): string => name.replace(FORBIDDEN, '_').trim();

export const safeDownloadName = (name: string): string => cleanFileName(name) || 'download';

export const sanitizeExportFileName = (name: string): string => cleanFileName(name) || `export-${Date.now()}.json`;

const MEANINGLESS = new Set(['bin', 'dat', 'tmp']);

/** The extension of a file name or address in lower case; nothing for those that tell no type. */
export function fileNameExtension(nameOrUrl: string | undefined): string | undefined {
  const extension = /\.([a-z0-9]{2,8})(?=\?|$)/i.exec(nameOrUrl ?? '')?.[1]?.toLowerCase();
  return extension && !MEANINGLESS.has(extension) ? extension : undefined;
}

const replaceFileExtension = (name: string, extension: string): string =>
  `${name.replace(/\.[a-z0-9]{2,8}$/i, '')}.${extension.replace(/^\./, '')}`;

/** A name to keep or send a file under: its own, completed by the extension that its type or address tells. */
export function originalMediaFilename(name: string | undefined, mime = '', address = ''): string {
  const ownName = name?.split(/[\\/]/).pop()?.trim() || 'file';
  if (fileNameExtension(ownName)) return ownName;
  const extension = mimeExtension(mime.split(';')[0]?.trim()) ?? fileNameExtension(address);
  return extension ? replaceFileExtension(ownName, extension) : ownName;
}
