/** Puts the media of a chat into its exported file, as far as there is room. */

import { DIRECT_API } from '../../config';
import { getAuthTokenSync } from '../../core/account/auth-token';
import { ApiError } from '../../core/api/api-errors';
import { isLocalMedia, proxiedMediaUrl, resolveMediaUrl } from '../../core/cache/media-addresses';
import type { Attachment, Message } from '../../core/records/message';
import { fetchFile } from '../../message/media/fetch-file';
import { blobToDataUrl } from '../../platform/browser/base64';
import { outlastOutages } from './outlast-outages';

export interface ExportedMedia {
  /** The type that the server names for the file. */
  mime: string;
  size: number;
  /** Encoded as Base64. The browser keeps a blob outside of the page's memory. */
  content: Blob;
}

/** The files by their absolute addresses. */
export type MediaMap = ReadonlyMap<string, ExportedMedia>;

const MAX_FILE_BYTES = 30 * 2 ** 20;
/** When the file has reached this size, the remaining media stay outside. */
export const MAX_TOTAL_BYTES = 350 * 2 ** 20;

/**
 * The absolute address of a file on the network. Null for files that only this device can open, and for invalid
 * addresses.
 */
export function mediaAddress({ url }: Attachment): string | null {
  return url && !isLocalMedia(url) ? (resolveMediaUrl(url)?.href ?? null) : null;
}

/** Whether the attachment is a file. Locations and contacts are not. */
export const isMedia = ({ kind }: Attachment): boolean => kind !== 'location' && kind !== 'contact';

/** Downloads the media of the messages one after the other. Files that fail are left out. */
export async function embedExportMedia(
  messages: readonly Message[],
  onProgress: (done: number, count: number) => void,
): Promise<MediaMap> {
  const places = countPlaces(messages);
  const media = new Map<string, ExportedMedia>();
  let total = 0;
  let done = 0;
  for (const [address, count] of places) {
    const file = total < MAX_TOTAL_BYTES ? await fetchForExport(address, MAX_FILE_BYTES) : null;
    if (file) {
      media.set(address, file);
      total += file.size * count;
    }
    done += 1;
    onProgress(done, places.size);
  }
  return media;
}

/** How often each file occurs in the chat, in the order of the messages. */
function countPlaces(messages: readonly Message[]): Map<string, number> {
  const places = new Map<string, number>();
  for (const attachment of messages.flatMap(({ attachments = [] }) => attachments.filter(isMedia))) {
    const address = mediaAddress(attachment);
    if (address) places.set(address, (places.get(address) ?? 0) + 1);
  }
  return places;
}

/** A host that answers like this has too much to do, or restarts. */
const BUSY = new Set([429, 502, 503, 504]);

/** Downloads one file. Null when the file is unavailable, empty or too large. */
async function fetchForExport(address: string, maxBytes: number): Promise<ExportedMedia | null> {
  // Some hosts do not let other pages read their files. Then our own host fetches the file.
  const sources = new Set([proxiedMediaUrl(address), proxiedMediaUrl(address, true)]);
  for (const source of sources) {
    const load = () => download(source, maxBytes);
    const file = await (isOwnHost(new URL(source)) ? outlastOutages(load) : load()).catch(() => undefined);
    if (file !== undefined) return file;
  }
  return null;
}

/**
 * Null when the file is empty or too large, undefined when this source does not give it. Fails when the source may give
 * it later.
 */
async function download(source: string, maxBytes: number): Promise<ExportedMedia | null | undefined> {
  const reply = await requestMedia(source);
  if (BUSY.has(reply.status)) throw new ApiError(`HTTP ${reply.status}`, reply.status);
  if (!reply.ok) return undefined;
  if (Number(reply.headers.get('Content-Length')) > maxBytes) {
    await reply.body?.cancel();
    return null;
  }
  const blob = await reply.blob();
  return blob.size > 0 && blob.size <= maxBytes ? keep(blob) : null;
}

/** Sends the session only to our own hosts, never to a host that an attachment names. */
function requestMedia(source: string): Promise<Response> {
  const url = new URL(source);
  const token = isApi(url) ? getAuthTokenSync() : null;
  return fetchFile(source, {
    credentials: isOwnHost(url) ? 'include' : 'omit',
    headers: token ? { Authorization: `Bearer ${token}` } : {},
  });
}

const isApi = ({ origin }: URL): boolean => origin === new URL(DIRECT_API).origin;
const isOwnHost = (url: URL): boolean => isApi(url) || url.origin === location.origin;

async function keep(blob: Blob): Promise<ExportedMedia> {
  return { mime: blob.type.split(';')[0]?.trim() ?? '', size: blob.size, content: await toBase64(blob) };
}

/** A multiple of three bytes, so that the encoded slices can be joined. */
const SLICE_BYTES = 3 * 2 ** 20;

async function toBase64(blob: Blob): Promise<Blob> {
  const parts: Blob[] = [];
  for (let start = 0; start < blob.size; start += SLICE_BYTES) {
    const dataUrl = await blobToDataUrl(blob.slice(start, start + SLICE_BYTES));
    parts.push(new Blob([dataUrl.slice(dataUrl.indexOf(',') + 1)]));
  }
  return new Blob(parts);
}
