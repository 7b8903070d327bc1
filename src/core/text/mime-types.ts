import { entryOf } from './values';

/** The extension for a file of this type that has no name. */
const EXTENSION_BY_MIME: Readonly<Record<string, string>> = {
  'audio/mpeg': 'mp3',
  'audio/mp3': 'mp3',
  'audio/mp4': 'm4a',
  'audio/x-m4a': 'm4a',
  'audio/aac': 'aac',
  'audio/ogg': 'ogg',
  'audio/webm': 'webm',
  'video/mp4': 'mp4',
  'video/webm': 'webm',
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'application/pdf': 'pdf',
};

/** The types of photos and videos in a folder. Other files in the folder are skipped. */
const MIME_BY_EXTENSION: Readonly<Record<string, string>> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
  avif: 'image/avif',
  heic: 'image/heic',
  heif: 'image/heif',
  bmp: 'image/bmp',
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  mkv: 'video/x-matroska',
  avi: 'video/x-msvideo',
};

/** For downloads without a type. */
const DOWNLOAD_MIME_TYPES: Readonly<Record<string, string>> = {
  webm: 'video/webm',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
  opus: 'audio/opus',
  wav: 'audio/wav',
  flac: 'audio/flac',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  heic: 'image/heic',
  avif: 'image/avif',
  pdf: 'application/pdf',
  zip: 'application/zip',
};

export const mimeExtension = (mime: string | undefined): string | undefined =>
  entryOf(EXTENSION_BY_MIME, mime?.toLowerCase());

/** The type of a photo or video from its name. Undefined for all other files. */
export const galleryMime = (fileName: string): string | undefined =>
  entryOf(MIME_BY_EXTENSION, fileName.split('.').pop()?.toLowerCase());

/** The type for saving a file: its own type if that is specific, otherwise the type from its name. May be empty. */
export function mediaDownloadMime(fileName: string, mime = ''): string {
  if (mime && mime !== 'application/octet-stream') return mime;
  return entryOf(DOWNLOAD_MIME_TYPES, fileName.split('.').pop()?.toLowerCase()) ?? mime;
}
