import { mimeExtension } from './mime-types';

const FORBIDDEN = /[\\/:*?"<>|]/g;

/** The name without characters that some file systems forbid. May be empty. */
export const cleanFileName = (name: string): string => name.replace(FORBIDDEN, '_').trim();

export const safeDownloadName = (name: string): string => cleanFileName(name) || 'download';

export const sanitizeExportFileName = (name: string): string => cleanFileName(name) || `export-${Date.now()}.json`;

const MEANINGLESS = new Set(['bin', 'dat', 'tmp']);

/** The extension of a file name or address, in lower case. Undefined if there is none. */
export function fileNameExtension(nameOrUrl: string | undefined): string | undefined {
  const extension = /\.([a-z0-9]{2,8})(?=\?|$)/i.exec(nameOrUrl ?? '')?.[1]?.toLowerCase();
  return extension && !MEANINGLESS.has(extension) ? extension : undefined;
}

const replaceFileExtension = (name: string, extension: string): string =>
  `${name.replace(/\.[a-z0-9]{2,8}$/i, '')}.${extension.replace(/^\./, '')}`;

/** The name to store or send a file under. A missing extension is taken from the file's type or address. */
export function originalMediaFilename(name: string | undefined, mime = '', address = ''): string {
  const ownName = name?.split(/[\\/]/).pop()?.trim() || 'file';
  if (fileNameExtension(ownName)) return ownName;
  const extension = mimeExtension(mime.split(';')[0]?.trim()) ?? fileNameExtension(address);
  return extension ? replaceFileExtension(ownName, extension) : ownName;
}
