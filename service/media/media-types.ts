import { MEDIA_ATTACHMENT_KINDS } from '../../src/core/message-kinds.ts';

const TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  gif: 'image/gif',
  avif: 'image/avif',
  heic: 'image/heic',
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  mkv: 'video/x-matroska',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  ogg: 'audio/ogg',
  oga: 'audio/ogg',
  opus: 'audio/ogg',
  wav: 'audio/wav',
  flac: 'audio/flac',
};

/** An SVG is none of these, because drawing one can take minutes. */
const SHOWN = /^(?:image|audio|video)\/(?!svg)[\w.+-]+$/;

/** The type for storing and serving a file. Only media keep theirs: HTML would run on the app's own address. */
export function typeOf(name: string, declared = ''): string {
  const type = declared.split(';')[0]?.trim().toLowerCase() ?? '';
  if (SHOWN.test(type)) return type;
  return TYPES[name.split('.').at(-1)?.toLowerCase() ?? ''] ?? 'application/octet-stream';
}

const KINDS: readonly string[] = MEDIA_ATTACHMENT_KINDS;

/** The requested kind, or else a kind that matches the type. A photo that no browser would show is a file. */
export function kindFor(mime: string, asked = ''): string {
  const family = mime.split('/')[0];
  if (asked === 'photo' && family !== 'image') return 'file';
  if (KINDS.includes(asked)) return asked;
  if (family === 'image') return 'photo';
  if (family === 'video') return 'video';
  return family === 'audio' ? 'music' : 'file';
}
