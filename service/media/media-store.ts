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
  /** A random name, also used on the disk. Everybody who knows it may read the file. */
  key: string;
  ownerId: number;
  kind: string;
  name: string;
  mime: string;
  size: number;
  /** For example width, height and duration. */
  meta: Record<string, unknown>;
  /** The spoken text of a voice message, if it is known. */
  transcript?: string;
  /** Bytes per second, for a file that should load slowly. */
  pace?: number;
  createdAt: string;
}

export interface NewMedia {
  ownerId: number;
  /** The name given by the user. It is shown to people, but never used as a path. */
  name: string;
  mime?: string;
  kind?: string;
  meta?: Record<string, unknown>;
  transcript?: string;
  pace?: number;
}

export const media = (service: Service) => service.state.table<string, MediaRow>('media');

export const mediaFile = (service: Service, { key }: Pick<MediaRow, 'key'>) => join(service.filesDir, key);

/** Stores a file. The source is bytes, a path to copy, or a path to move. */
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

/** A stored file in the form of an attachment. */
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

/** The stored file of an address. The host and the query do not matter. */
export function findMedia(service: Service, address: string): MediaRow | undefined {
  const key = new RegExp(`${BASE}([\\w-]+)`).exec(address)?.[1];
  return key ? media(service).get(key) : undefined;
}

/**
 * Deletes files that no row mentions any more. Searches all tables, so that forwarded copies, avatars and poll covers
 * keep their files without extra bookkeeping.
 */
export async function dropUnusedMedia(service: Service, rows: Iterable<MediaRow | undefined>): Promise<void> {
  for (const row of rows) {
    if (!row || service.state.mentions(`${BASE}${row.key}`)) continue;
    media(service).delete(row.key);
    await rm(mediaFile(service, row), { force: true });
  }
  service.state.changed();
}
