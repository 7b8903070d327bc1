import { randomBytes } from 'node:crypto';
import { copyFile, mkdir, rename, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Service } from '../service.ts';
import type { AttachmentRecord } from '../state/records.ts';
import { measure } from './measure.ts';
import { kindFor, typeOf } from './media-types.ts';

const BASE = '/v2/media/';

export interface MediaRow {
  id: number;
  /** Random; whoever knows it may read the file, and its name on disk is the same. */
  key: string;
  ownerId: number;
  kind: string;
  name: string;
  mime: string;
  size: number;
  /** Width, height, duration and the like. */
  meta: Record<string, unknown>;
  /** What is said in a voice message, as far as it is known. */
  transcript?: string;
  /** Bytes a second, for a file that comes slowly. */
  pace?: number;
  createdAt: string;
}

export interface NewMedia {
  ownerId: number;
  /** As the user named it: shown to people, never a path. */
  name: string;
  mime?: string;
  kind?: string;
  meta?: Record<string, unknown>;
  transcript?: string;
  pace?: number;
}

export const media = (service: Service) => service.state.table<string, MediaRow>('media');

export const mediaFile = (service: Service, { key }: Pick<MediaRow, 'key'>) => join(service.filesDir, key);

/** Takes a file into the storage: bytes, a path to copy, or a path that may be moved away. */
export async function storeMedia(
  service: Service,
  source: { bytes: Uint8Array } | { copy: string } | { move: string },
  { name, mime: declared, kind, meta, ...rest }: NewMedia,
): Promise<MediaRow> {
  const key = randomBytes(24).toString('base64url');
  const path = mediaFile(service, { key });
  await mkdir(service.filesDir, { recursive: true });
  if ('bytes' in source) await writeFile(path, source.bytes);
  else if ('copy' in source) await copyFile(source.copy, path);
  else await rename(source.move, path);

  const mime = typeOf(name, declared);
  const row: MediaRow = {
    ...rest,
    id: service.state.nextId('media'),
    key,
    kind: kindFor(mime, kind),
    name: name.slice(0, 255) || 'Файл',
    mime,
    size: (await stat(path)).size,
    meta: { ...(await measure(path, mime)), ...meta },
    createdAt: new Date().toISOString(),
  };
  media(service).set(key, row);
  service.state.changed();
  return row;
}

export const mediaUrl = ({ key, name }: MediaRow) => `${BASE}${key}/${encodeURIComponent(name)}`;

/** A stored file as messages carry it. */
export function attachmentOf(row: MediaRow): AttachmentRecord {
  const { id, kind, mime, name, size, meta, transcript } = row;
  return {
    attachmentId: id,
    kind,
    url: mediaUrl(row),
    mime,
    name,
    size,
    sizeBytes: size,
    ...(transcript && { transcription: { text: transcript } }),
    meta: { ...meta, attachmentId: id },
  };
}

/** The stored file behind an address, whatever host and query it came with. */
export function findMedia(service: Service, address: string): MediaRow | undefined {
  const key = new RegExp(`${BASE}([\\w-]+)`).exec(address)?.[1];
  return key ? media(service).get(key) : undefined;
}

/**
 * Deletes files that nothing names any more. Every table is searched, so that a forwarded copy,
 * an avatar or a poll cover keeps its file without having to say so anywhere.
 */
export async function dropUnusedMedia(service: Service, rows: Iterable<MediaRow | undefined>): Promise<void> {
  for (const row of rows) {
    if (!row || service.state.mentions(`${BASE}${row.key}`)) continue;
    media(service).delete(row.key);
    await rm(mediaFile(service, row), { force: true });
  }
  service.state.changed();
}
